#pragma once

#include "platform/relatorio/Impresso.h"

enum class FormatoExportacao { Pdf = 1, Png, Texto };

/// What a DANFCE is drawn from, and where it goes.
struct TPrintSettings {
    QString TemplateFile; ///< The paper, the font size and the order of the blocks.
    QString ParamsText;   ///< The DANFCE parameters, "name=value" a line.
    QString ReportData;   ///< From `DataSetsParaJson`.
    QString LogoFile;     ///< One that cannot be read is left out.
    QString PrinterName;  ///< Empty for the default printer.
    int CopyCount = 1;
    QString SaveAs; ///< When set, printing writes this file instead.
    FormatoExportacao ExportFormat = FormatoExportacao::Pdf;
};

/// The DANFE NFC-e of each note, one a page.
Impresso MontaDanfce(const TPrintSettings& ajustes);

void PrintReport(const TPrintSettings& ajustes);
void PreviewReport(const TPrintSettings& ajustes);
