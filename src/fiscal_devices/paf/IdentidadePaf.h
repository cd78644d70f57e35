#pragma once

#include "core/fiscal/PafMd5.h"

/// The program and its developer, as registered with the tax authority.
namespace Paf {

inline const QString laudo = "KTV3170569";
inline const QString nomeComercial = "Quorvanta";
inline const QString versao = "1.02|v110";

inline const QString cnpj = "52.403.816/0001-27";
inline const QString inscEst = "ISENTO";
inline const QString inscMunicipal = "804217";
inline const QString razaoSocial = "QUORVANTA CONSULTORIA E SISTEMAS LTDA ME";
inline const QString endereco = "RUA DO COMERCIO, 100";
inline const QString bairro = "CENTRO";
inline const QString cidade = "CURITIBA";
inline const QString uf = "PR";
inline const QString cep = "80010-000";
inline const QString telefone = "(41) 0000-0000";
inline const QString email = "suporte@quorvanta.example";
inline const QString contato = "SUPORTE TECNICO";

} // namespace Paf
