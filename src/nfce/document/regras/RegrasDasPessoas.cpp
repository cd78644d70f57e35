/*
 * Checks the parties of a note: issuer, recipient, and the places of pickup and delivery. The
 * helpers build conditions from field names, so the same test serves several parties: cnpjInvalido
 * and cpfInvalido take one field, and the municipality checks take a Local. Rows that set one
 * party against another, or a party against the note's header, are written as lambdas in the
 * table.
 */
#include "nfce/document/regras/Regra.h"

#include "core/Documentos.h"
#include "nfce/document/Codigos.h"

#include <QRegularExpression>

namespace {

// GE04 compares the whole name with this text, so case, accents and spacing must match exactly.
const QString destinatarioDeHomologacao = "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL";
const QRegularExpression proibidoNoDocumentoEstrangeiro(R"([^0-9aA-zZ\:\.\+\-\/\(\)])");

// Holds the names of two fields, not their values, so that one condition can be built for either
// place.
struct Local {
    std::string_view uf;
    std::string_view municipio;
};

constexpr Local retirada{"UF_F09", "cMun_F07"};
constexpr Local entrega{"UF_G09", "cMun_G07"};

// A field that was not filled in passes; the rule judges only the number given, not its absence.
Condicao cnpjInvalido(std::string_view campo)
{
    return [=](Nota n) { return n.informado(campo) && !ValidaCNPJ(n[campo]); };
}

Condicao cpfInvalido(std::string_view campo)
{
    return [=](Nota n) { return n.informado(campo) && !ValidaCPF(n[campo]); };
}

// GE12 and GE14_1 need this guard because a consumer sale may have no recipient address. Its blank
// UF_E12 and cPais_E14 would otherwise differ from the expected values and refuse the note.
bool temDestinoConhecido(Nota n)
{
    return n.TemDestinatario() && n.TemEnderecoDestinatario();
}

// An address abroad has no Brazilian municipality, so 9999999 is the one code accepted with UF EX.
Condicao exteriorComMunicipio(Local local)
{
    return [=](Nota n) { return n[local.uf] == "EX" && n[local.municipio] != "9999999"; };
}

Condicao municipioInvalido(Local local)
{
    return [=](Nota n) {
        // A blank UF means the place was not given, and EX is left to exteriorComMunicipio.
        // Without these exits, the absent place or the 9999999 code would be put to
        // CodigoMunicipioValido.
        return !n.vazio(local.uf) && n[local.uf].toUpper() != "EX" && !CodigoMunicipioValido(n[local.municipio]);
    };
}

Condicao municipioDeOutraUF(Local local)
{
    // The first two digits of a municipality code are the code of its state. With UF SP, 3550308
    // gives 35 and passes, while 3304557 gives 33, which is Rio de Janeiro, and is refused. A
    // blank municipality is skipped.
    return [=](Nota n) { return !n.vazio(local.municipio) && n[local.municipio].left(2) != CodigoUF(n[local.uf]); };
}

} // namespace

// The old wordings in this table replace only the message, for manuals up to vm50a; the rule's
// name and its condition stay the same.
Regras RegrasDasPessoas()
{
    // GD01 and GD01_2 are the two directions of one requirement: group D goes with procEmi_B26 1
    // or 2. The first refuses the group without that process, the second, from vm50a on, the
    // process without the group. A change to the accepted processes has to be made in both.
    return {
        {"GC02", 207, "CNPJ_C02", sempre, "Rejeição: CNPJ do emitente inválido", cnpjInvalido("CNPJ_C02")},
        {"GC02a.1", 401, "CPF_C02a", sempre, "Rejeição: CPF do remetente inválido", cpfInvalido("CPF_C02a")},
        {"GC10", 272, "cMun_C10", sempre, "Rejeição: Código Município do emitente inexistente",
         [](Nota n) { return !CodigoMunicipioValido(n["cMun_C10"]); },
         RedacaoAntiga{vm50a, "Rejeição: Código Município deo emitente: Dígito inválido"}},
        {"GC10.1", 273, "cMun_C10", sempre, "Rejeição: Código Município do Emitente difere da UF do emitente",
         [](Nota n) { return n["cMun_C10"].left(2) != n["cUF_B02"]; }},
        {"GC17", 229, "IE_C17", sempre, "Rejeição: IE do Emitente não informada",
         [](Nota n) { return n.vazio("IE_C17"); }},
        {"GC18", 718, "IEST_C18", sempre, "Rejeição: NFC-e não deve informar IE de Substituto Tributário",
         naNFCe(temAlgum("IEST_C18"))},
        {"GD01", 403, "", sempre, "Rejeição: O grupo de informações da NF-e avulsa é de uso exclusivo do Fisco",
         [](Nota n) { return n.GrupoPreenchido("D") && !n.entre("procEmi_B26", "1 2"); }},
        {"GD01_2", 369, "", desde(vm50a), "Rejeição: Não informado o grupo avulso na emissão pelo Fisco",
         [](Nota n) { return n.entre("procEmi_B26", "1 2") && !n.GrupoPreenchido("D"); }},
        {"GE02.2", 208, "CNPJ_E02", sempre, "Rejeição: CNPJ do destinatário inválido", cnpjInvalido("CNPJ_E02")},
        {"GE02_20", 220, "CNPJ_E02,CNPJ_C02", desde(vm50b),
         "Rejeição: Destinatário com identificação igual à identificação do emitente",
         [](Nota n) { return n["CNPJ_E02"] == n["CNPJ_C02"]; }},
        {"GE03", 237, "CPF_E03", sempre, "Rejeição: CPF do destinatário inválido", cpfInvalido("CPF_E03")},
        {"GE03a_60", 372, "idEstrangeiro_E03a", desde(vm50b),
         "Rejeição: Destinatário com identificação de estrangeiro com caracteres inválidos",
         [](Nota n) { return n["idEstrangeiro_E03a"].contains(proibidoNoDocumentoEstrangeiro); }},
        {"GE04", 598, "xNome_E04", sempre,
         "Rejeição: NF-e emitida em ambiente de homologação com Razão Social do destinatário diferente de "
         "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL",
         [](Nota n) {
             // Only the test environment (tpAmb_B24 = 2) demands the fixed name, and a note
             // without a recipient has no name to compare.
             return n.TemDestinatario() && n["tpAmb_B24"] == "2" && n["xNome_E04"] != destinatarioDeHomologacao;
         }},
        {"GE10", 274, "cMun_E10", sempre, "Rejeição: Código do Município do Destinatário inexistente",
         [](Nota n) {
             // Guards the lookup twice: a recipient without an address has no municipality to
             // check, and one abroad has none that the Brazilian table would know.
             return n.TemEnderecoDestinatario() && n["UF_E12"].toUpper() != "EX"
                 && !CodigoMunicipioValido(n["cMun_E10"]);
         },
         RedacaoAntiga{vm50a, "Rejeição: Código do Município do Destinatário: dígito inválido"}},
        {"GE10.1", 275, "cMun_E10", sempre,
         "Rejeição: Código do Município do Destinatário difere da UF do destinatário",
         [](Nota n) { return n["UF_E12"] != "EX" && n["cMun_E10"].left(2) != CodigoUF(n["UF_E12"]); }},
        {"GE12", 773, "UF_E12", sempre, "Rejeição: Operação Interna e UF de destino difere da UF do emitente",
         [](Nota n) { return temDestinoConhecido(n) && n["idDest_B11a"] == "1" && n["UF_E12"] != n["UF_C12"]; }},
        {"GE14_1", 511, "cPais_E14", sempre,
         "Rejeição: Não é de Operação com Exterior e Código País destinatário difere de 1058 (Brasil)",
         [](Nota n) { return temDestinoConhecido(n) && n["idDest_B11a"] != "3" && n["cPais_E14"] != "1058"; }},
        {"GE18-a", 730, "ISUF_E18", sempre, "Rejeição: NFC-e com Inscrição Suframa", naNFCe(temAlgum("ISUF_E18"))},
        {"GF02", 512, "CNPJ_F02", sempre, "Rejeição: CNPJ do local de Retirada inválido", cnpjInvalido("CNPJ_F02")},
        {"GF02a", 540, "CPF_F02a", sempre, "Rejeição: CPF do local de Retirada inválido", cpfInvalido("CPF_F02a")},
        {"GF07", 513, "cMun_F07", sempre,
         "Rejeição: Código Município do Local de Retirada deve ser 9999999 para UF = EX",
         exteriorComMunicipio(retirada)},
        {"GF07.1", 276, "cMun_F07", sempre, "Rejeição: Código Município do Local de Retirada inexistente",
         municipioInvalido(retirada),
         RedacaoAntiga{vm50a, "Rejeição: Código Município do Local de Retirada: dígito inválido"}},
        {"GF07.2", 277, "cMun_F07", sempre,
         "Rejeição: Código do Município do Local de Retirada difere da UF do Local de Retirada",
         municipioDeOutraUF(retirada)},
        {"GG02", 514, "CNPJ_G02", sempre, "Rejeição: CNPJ do local de Entrega inválido", cnpjInvalido("CNPJ_G02")},
        {"GG02a", 541, "CPF_G02a", sempre, "Rejeição: CPF do Local de Entrega inválido.", cpfInvalido("CPF_G02a")},
        {"GG07", 515, "cMun_G07", sempre,
         "Rejeição: Código Município do Local de Entrega deve ser 9999999 para UF = EX", exteriorComMunicipio(entrega)},
        {"GG07.1", 278, "cMun_G07", sempre, "Rejeição: Código Município do Local de Entrega inexistente",
         municipioInvalido(entrega),
         RedacaoAntiga{vm50a, "Rejeição: Código Município do Local de Entrega: dígito inválido"}},
        {"GG07.2", 279, "cMun_G07", sempre,
         "Rejeição: Código do Município do Local de Entrega difere da UF do Local de Entrega",
         municipioDeOutraUF(entrega)},
    };
}
