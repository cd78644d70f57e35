#pragma once

/// Offers the order list and its billing.
void RegistraTelasDeFaturamento();
