/*
 * Loads what an invoice's groups share and writes the opening groups of its text: identification,
 * issuer, recipient and delivery place. The constructor reads the invoice's and the recipient's
 * rows and derives the buyer's situation, the direction and the tax regime, which stay constant
 * afterwards. Group B has to run before the payment group, because it goes through the items'
 * CFOPs and sets `semPagamento`, which that group reads. Groups append to the same list of lines,
 * and data that cannot make a valid file ends the operation with a message.
 */
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/TextosNFe.h"
#include "nfe/envio/txt/Grupos.h"
#include "nfe/envio/txt/Textos.h"
#include "nfe/nota/EnderecoDaNota.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr int tamanhoDeNome = 60;
constexpr int digitosDoCpf = 11;
constexpr int digitosDoCnpj = 14;

// Lets the constructor fill constant rows straight from queries that may find nothing: either the
// row exists or the operation ends here. It serves both the invoice's row and the recipient's, so
// a missing recipient ends with the same message.
Linha deModelo55(const std::optional<Linha>& linha)
{
    if (!linha)
        AbortaComMsg("Nota fiscal informada não é de modelo 55 (NF-e).\nNão é possível concluir a solicitação.");
    return *linha;
}

// The limit of 60 holds for names, streets, districts and cities alike.
QString nome(const QString& texto)
{
    return TextoNFeSemAcentos(texto, tamanhoDeNome);
}

QString nome(const Celula& celula)
{
    return nome(celula.texto());
}

/// One that the layout has no room for is left out: it must not hold the invoice back.
QString telefone(const QString& cadastrado)
{
    // Only digits count, whatever the punctuation: "(27) 3333-4444" has 10 and is kept, while
    // "123-45" has 5 and leaves the field empty.
    const QString digitos = soNumero(cadastrado);
    return digitos.size() >= 6 && digitos.size() <= 14 ? digitos : QString();
}

/// An invoice that states no regime is under its branch's.
int crtDe(const Linha& nota, const EmitenteNFe& emitente)
{
    // Zero stands for no stated regime; either way CrtDaNota turns the number into the one that is
    // written.
    const int gravado = StrToInt2(nota["crt"].texto());
    return CrtDaNota(gravado ? gravado : emitente.regime);
}

// `devolucao` starts true and falls at the first CFOP that is no return; `algumaDevolucao` starts
// false and rises at the first that is one. They agree only when all the items are returns or none
// is. One return beside one sale gives false and true, and ends the operation. So does an invoice
// without items, which leaves true and false.
void classificaOperacao(NfeTxt& txt)
{
    bool algumaDevolucao = false;
    txt.devolucao = true;
    for (const Linha& item : txt.banco.AbreSQL("SELECT DISTINCT cfop FROM fc_nfi WHERE codigo = $1", {txt.codigo})) {
        const bool devolve = CfopsDeDevolucao().contains(item[0].inteiro());
        algumaDevolucao |= devolve;
        txt.devolucao &= devolve;
        // One such item is enough to make the whole invoice one without payment, whereas
        // `devolucao` needs all of them.
        txt.semPagamento |= devolve || CfopSemPagamento(item[0].inteiro());
    }
    if (txt.devolucao != algumaDevolucao)
        AbortaComMsg(AvisoDeDevolucaoMista());
}

// The result feeds two groups: `consumidorFinal` goes into the identification, and `indIEDest`
// with `inscEst` into the recipient's line.
SituacaoDoComprador compradorDe(const Linha& cliente)
{
    return fisco_SituacaoDoComprador({.cpfCnpj = cliente["cpfcgc"].texto(),
                                      .inscEst = cliente["inscestrg"].texto(),
                                      .uf = cliente["uf"].texto().trimmed(),
                                      .naoContribuinte = cliente["naocontribuinte"].logico()});
}

} // namespace

// Members are initialised in the order the struct declares them, and later ones read earlier ones:
// `cliente` needs `nota`, `documento` and `comprador` need `cliente`, `crt` needs `nota` and
// `emitente`, and `simples` needs `crt`. Moving a field in the struct could make one of them read
// a member not yet built.
NfeTxt::NfeTxt(Banco& banco, int codigo, const OpcoesDoArquivoNFe& opcoes)
    : banco(banco)
    , codigo(codigo)
    , opcoes(opcoes)
    , nota(deModelo55(banco.linha("SELECT * FROM fc_nf WHERE codigo = $1 AND modelo = '55'", {codigo})))
    , cliente(deModelo55(banco.linha("SELECT c.*, u.nome AS cidade, u.uf, u.ibge FROM cliente c "
                                     "LEFT JOIN cidades u ON u.codigo = c.municipio WHERE c.codigo = $1",
                                     {nota["resp"].inteiro()})))
    , emitente(EmitenteDaNota(banco, codigo))
    , documento(soNumero(cliente["cpfcgc"].texto()))
    , ufDestinatario(cliente["uf"].texto().trimmed())
    , comprador(compradorDe(cliente))
    , entrada(nota["operacao"].texto() == OperacaoDaNota::entrada)
    , crt(crtDe(nota, emitente))
    , simples(crt == 1)
    , aliquotaDeCredito(
          banco.escalar("SELECT aliqcredicms FROM fc_paramsimples WHERE codfil = $1", {emitente.dados.filial}).valor())
{
}

void NfeTxtGrupoB(NfeTxt& txt)
{
    // Has to come before the line below, which states whether the invoice is a return.
    classificaOperacao(txt);
    const Linha& nota = txt.nota;
    const tContribuinte& emitente = txt.emitente.dados;
    const QString natureza = nome(nota["natureza"]);
    const QString impressao = TextoNFe(LerConfig("NfeTpEmis"), 1);
    // Fields are known by their position, so one without a value stays as an empty string;
    // dropping it would shift all that follow. A sale within the state writes "1" for the
    // direction and "1" for the destination, while goods coming in from another state write "0"
    // and "2".
    txt.escreve({"B",
                 QString::number(CodigoIbgeUF(emitente.uf)),
                 "",
                 !natureza.isEmpty() ? natureza : QString(txt.entrada ? "Entrada" : "Saida"),
                 modeloNFe,
                 QString::number(StrToInt2(nota["serie"].texto().trimmed())),
                 nota["numero"].texto(),
                 DataHoraNFe(nota["emissao"].dataHora()),
                 DataHoraNFe(nota["dtsaida"].dataHora()),
                 txt.entrada ? "0" : "1",
                 txt.interestadual() ? "2" : "1",
                 QString::number(emitente.ibge),
                 impressao.isEmpty() ? "1" : impressao,
                 "1",
                 "",
                 QString::number(NfeTipoAmbiente()),
                 txt.devolucao ? "4" : "1",
                 txt.comprador.consumidorFinal ? "1" : "0",
                 "0",
                 txt.opcoes.emissorGov ? "3" : "0",
                 txt.opcoes.emissorGov ? TextoNFe(LerConfig("NfeVersaoGov"), 20) : "9.6",
                 "",
                 ""});
    // The referenced documents are part of the identification, so their lines go before the
    // issuer's.
    NfeTxtReferencias(txt);
}

void NfeTxtGrupoC(NfeTxt& txt)
{
    // Checked before any of the issuer's lines is written.
    if (txt.emitente.incompleto) {
        AbortaComMsg("Falha ao gerar o arquivo magnético com as informações do contribuinte.\n"
                     "O cadastro da filial atual não está completo, verifique os campos e tente novamente.");
    }
    const tContribuinte& loja = txt.emitente.dados;
    txt.escreve({"C", nome(loja.razaoSocial), nome(loja.fantasia), txt.emitente.mei ? "ISENTO" : soNumero(loja.inscEst),
                 "", soNumero(loja.inscMunicipal), "", QString::number(txt.crt)});
    txt.escreve({"C02", soNumero(loja.cnpj)});
    // The zero in front keeps the number from being empty: a blank one becomes "0", and "12"
    // becomes "012".
    txt.escreve({"C05", nome(loja.endereco), nome(u'0' + loja.numero.trimmed()), nome(loja.complem), nome(loja.bairro),
                 QString::number(loja.ibge), nome(loja.cidade), loja.uf, soNumero(loja.cep), "1058", "BRASIL",
                 soNumero(loja.fone)});
}

void NfeTxtGrupoE(NfeTxt& txt)
{
    // Only the count of digits is tested, not the check digits. The choice between E02 and E03
    // below, and between G02 and G02a in the delivery group, relies on one of these two lengths.
    if (txt.documento.size() != digitosDoCnpj && txt.documento.size() != digitosDoCpf)
        AbortaComMsg("CPF/CNPJ do Destinatário não informado.");
    const Linha& cliente = txt.cliente;
    // An incomplete address ends the operation here, with the customer's code and name at hand for
    // the message.
    ExigeSemFaltas(CadastroDe(cliente["codigo"].inteiro(), cliente["nome"].texto()),
                   FaltasNoEndereco(cliente["endereco"].texto(), cliente["bairro"].texto()));
    const QString email = cliente["email"].texto().trimmed().toLower();
    // In the test environment the authority requires this fixed text in place of the recipient's
    // name. An e-mail over the limit is left out whole, since a shortened one would be another
    // address.
    txt.escreve(
        {"E",
         NfeTipoAmbiente() == 2 ? "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL" : nome(cliente["nome"]),
         txt.comprador.indIEDest, txt.comprador.inscEst, "", "",
         email.size() <= tamanhoDeNome ? TextoNFe(email, tamanhoDeNome) : ""});
    txt.escreve({txt.documento.size() == digitosDoCnpj ? "E02" : "E03", txt.documento});
    txt.escreve({"E05", nome(cliente["endereco"]), u'0' + cliente["numero"].texto(), nome(cliente["complem"]),
                 nome(cliente["bairro"]), cliente["ibge"].texto(), nome(cliente["cidade"]), txt.ufDestinatario,
                 soNumero(cliente["cep"].texto()), "1058", "BRASIL", telefone(cliente["fone1"].texto())});
}

void NfeTxtGrupoG(NfeTxt& txt)
{
    // The group is optional, and without a row nothing is written. When the invoice has several
    // places of type 'N', the one with the lowest `codend` is taken.
    const auto local = txt.banco.linha(
        R"(SELECT g.endereco, g.numero, g.compto, g.bairro, c.ibge, c.nome AS cidade, c.uf
           FROM procend p LEFT JOIN cliend g ON g.codigo = p.codend LEFT JOIN cidades c ON c.codigo = g.municipio
           WHERE p.codigo = $1 AND p.tipo = 'N' ORDER BY p.codend)",
        {txt.codigo});
    if (!local)
        return;
    const Linha& entrega = *local;
    const QStringList faltas = FaltasNoEndereco(entrega["endereco"].texto(), entrega["bairro"].texto());
    if (!faltas.isEmpty()) {
        AbortaComMsg(TextoDasFaltas("O endereço de entrega da nota", faltas)
                     + "\nInclua-o de novo, completo, no cadastro do cliente, e escolha-o na nota com F10.");
    }
    txt.escreve({"G", nome(entrega["endereco"]), entrega["numero"].texto(), nome(entrega["compto"]),
                 nome(entrega["bairro"]), entrega["ibge"].texto(), nome(entrega["cidade"]), nome(entrega["uf"])});
    // The place is stated under the recipient's own document. Group E has already refused other
    // lengths, so what is not a CPF here is a CNPJ.
    txt.escreveAberta({txt.documento.size() == digitosDoCpf ? "G02a" : "G02", txt.documento});
}
