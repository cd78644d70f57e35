#pragma once

#include "fiscal_devices/tef/DialogosTef.h"

/// The card clients' dialogs as the till's forms.
DialogosTef& DialogosTefNaTela();
