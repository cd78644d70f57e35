#pragma once

/// The customer code of a consumer without registration.
inline constexpr int consumidorSemCadastro = 999999;
