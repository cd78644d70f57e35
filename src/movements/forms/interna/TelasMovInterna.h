#pragma once

/// Offers internal movements and the view of a slaughter.
void RegistraTelasDeMovInterna();
