#pragma once

#include <QString>

/// Whether one of the hosts of key `InternetServidores` answers. It takes two seconds at most and never throws.
bool TemInternet();

/// Opens an http or https address in the browser.
void AcessarSite(const QString& endereco);

/// Opens the link that the support server's on-line information file keeps under the key.
void AbreLinkDownload(const QString& chave);
