#pragma once

/// Offers the product registry, its pricing, history and statistics.
void RegistraTelasDeProdutos();
