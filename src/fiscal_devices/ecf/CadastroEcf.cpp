/*
 * Registers a fiscal printer in the database and, as a separate step, ties the program folder to
 * it through the auxiliary file. Neither function calls the other, so a caller that needs both
 * must make both calls.
 */
#include "fiscal_devices/ecf/CadastroEcf.h"

#include "core/Dados.h"
#include "core/IniEmbaralhado.h"
#include "core/Sessao.h"
#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Formatos.h"

int CadastraEcf(Banco& banco, const CadastroEcf& ecf)
{
    Transacao transacao(banco);
    const Atribuicoes dados{{"serial", ecf.numeroDeSerie},
                            {"ncaixa", ecf.ncaixa},
                            {"tipo", ecf.tipo},
                            {"marca", ecf.marca},
                            {"modelo", ecf.modelo}};
    // A serial number without a row gives 0, which leads to a new code; among several rows the
    // lowest code is kept.
    int codigo = banco.escalar("SELECT min(codigo) FROM fc_ecf WHERE serial = $1", {ecf.numeroDeSerie}).inteiro();
    if (codigo == 0) {
        codigo = PegaProximoNumero(banco, "FC_ECF");
        banco.insere("fc_ecf", {{"codigo", codigo}});
    }
    banco.atualiza("fc_ecf", dados, Sql("codigo = $1", {codigo}));
    // Sealing receives only the code, so the row must already hold its final values.
    SelaEcf(banco, codigo);
    transacao.confirma();
    return codigo;
}

void VinculaEcf(const CadastroEcf& ecf)
{
    const QString cnpj = DadosEmpresa().cnpj;
    // GT has to be written with CurrToStr, because the later check compares it as text.
    EcfUsoIni(cnpj).grava({{"FABRICANTE", ecf.fabricante},
                           {"SERIAL", ecf.numeroDeSerie},
                           {"NSERIE", ecf.numeroDeSerie},
                           {"GT", CurrToStr(ecf.grandeTotal)},
                           {"MD5", PafMd5},
                           {"CNPJESTAB", cnpj},
                           {"CNPJDEV", Paf::cnpj},
                           {"NOMECOM", Paf::nomeComercial}});
    GaranteChaveEAD();
}
