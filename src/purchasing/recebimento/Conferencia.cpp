/*
 * Refuses a purchase receipt at the first rule it breaks, with a message that says what to
 * correct. The checks for archiving need no database, while those for finishing also read the
 * product records and change the receipt as they go. There the order counts: series and access key
 * are cut to digits before they are compared, and the credit of a supplier in the Simples joins
 * the declared totals before these meet the lines' sums. Line checks share one loop, fed by
 * functions that return a message, or an empty string when the line passes. The rest finds
 * duplicates, fills in stock locations and handles the typed key.
 */
#include "purchasing/recebimento/Conferencia.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/FichaDeCadastro.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TextosNFe.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "purchasing/recebimento/Item.h"
#include "stock/Locais.h"
#include "stock/PontoDeEstoque.h"
#include "stock/Reparticao.h"

namespace {

/// Stops at the first line of which something is said, and names its product.
void confereCada(const Recebimento& compra, const ApontaItem& aponta,
                 const std::function<QString(const ItemDeCompra&)>& falhaDe)
{
    // Lines are taken in order, so the fault shown is that of the lowest index, even if later
    // lines have theirs.
    for (int i = 0; i < std::ssize(compra.itens); ++i) {
        const ItemDeCompra& item = compra.itens[i];
        const QString falha = falhaDe(item);
        if (falha.isEmpty())
            continue;
        // Callers may leave this out, and calling an empty std::function throws. It has to run
        // before the abort, since nothing after that does.
        if (aponta)
            aponta(i);
        // Puts the line's identification before a message that lacks it, such as the one for a
        // CFOP of the wrong length. A line without a product gets no prefix: the message for that
        // case uses the line's own name.
        const bool nomeado = item.codprod == 0 || falha.contains(item.identificacao());
        AbortaComMsg((nomeado ? QString() : "Item " + item.identificacao() + ":\n") + falha);
    }
}

void confereDatas(const Recebimento& compra)
{
    // An unset QDate sorts below every valid one, so a missing issue date is refused here and a
    // missing entry date by the next check. Issue and entry on the same day pass.
    if (compra.emissao < QDate(2000, 1, 1))
        throw CampoRecusado("emissao", "A emissão do documento deve ser maior que 01/01/2000.");
    if (compra.emissao > compra.dtEntrada)
        throw CampoRecusado("dtentrada", "Data de entrada não pode ser menor que emissão.");
    if (compra.dtEntrada > Hoje())
        throw CampoRecusado("dtentrada", "Data de entrada não pode ser maior que data atual.");
}

/// Some issuers, such as a state's own invoicing service, put their CNPJ in the key of another's invoice.
bool deEmitenteIsento(const QString& chave)
{
    // Digits 7 to 20 of the key are the issuer's CNPJ. Entries are cut to digits, so they may be
    // written with dots and slashes, and an empty entry matches nothing because confereChave has
    // checked the key's length first.
    return std::ranges::any_of(LerConfig("CompraEmitentesIsentos").split(u';'),
                               [&](const QString& cnpj) { return soNumero(cnpj) == chave.mid(6, 14); });
}

void confereChave(const Recebimento& compra)
{
    const QString& chave = compra.chave;
    if (chave.isEmpty())
        AbortaComMsg("Favor informar o campo \"Chave NF-e\".\nSe o documento não tem chave, escolha outro Modelo.");
    // The checks below cut the key at fixed positions, so they rely on this length.
    if (chave.size() != digitosDaChave)
        AbortaComMsg(QString("A Chave da NF-e é composta por %1 dígitos numérico.").arg(digitosDaChave));
    if (chave.left(2) != ComZeros(2, CodigoIbgeUF(compra.fornecedor.uf)))
        AbortaComMsg("A Chave da NF-e informada não é válida para o Estado (UF) do fornecedor.");
    // Worked out once because it lifts two checks: the one of the supplier's CNPJ and, at the end,
    // the one of the check digit. State, series and number are compared for an exempt issuer too.
    const bool isento = deEmitenteIsento(chave);
    if (!isento && ChaveNFeSemCnpj(compra.fornecedor.cpfCgc, chave))
        AbortaComMsg("A Chave da NF-e informada não é válida para o CPF/CNPJ nº " + compra.fornecedor.cpfCgc.trimmed()
                     + "\nSe a SEFAZ emitiu a nota por ele, peça ao administrador para pôr o CNPJ dela em "
                       "CompraEmitentesIsentos, no config.ini.");
    // Three digits from position 22 hold the series, so "1" has to appear as "001". Comparing the
    // number, not the text, lets a series typed "01" pass as well.
    if (chave.mid(22, 3) != ComZeros(3, StrToInt2(compra.serie)))
        AbortaComMsg("A Chave da NF-e informada não é válida para a Série informada.");
    // Nine digits from position 25 hold the invoice number: 1234 has to appear as "000001234".
    if (chave.mid(25, 9) != ComZeros(9, compra.numero))
        AbortaComMsg("A Chave da NF-e informada não é válida para o Número da Nota informado.");
    if (!isento && chave.right(1) != CalculaDigitoChaveNFe(chave.chopped(1)))
        AbortaComMsg("A Chave da NF-e informada não é válida (Módulo 11).");
}

// Serves lots and sizes alike, as both lists can be summed by QtLancado. An empty list is a fault
// when the parts are required; a list that was filled in has to add up even when they are not.
// With 12 units and lots of 5 and 6, the sum of 11 is refused.
QString falhaDasPartes(const QString& oQue, const auto& partes, bool exigidas, const ItemDeCompra& item)
{
    const QString correcao = ".\nTecle F4 e, nele, F7.";
    if (partes.isEmpty())
        return exigidas ? oQue + " não informado para o item " + item.identificacao() + correcao : QString();
    if (QtLancado(partes) == item.unidades())
        return {};
    return "A quantidade informada em " + oQue + " (" + CurrToStr(QtLancado(partes)) + ") não confere com a do item "
        + item.identificacao() + " (" + CurrToStr(item.unidades()) + ")" + correcao;
}

/// What bottled gas and fuel are received under, whose ICMS their maker has paid.
QString gasEntraComo(const QString& codigo)
{
    return "\nGás e combustível entram como " + codigo + ", se o contador concordar.";
}

QString cstDesconhecido(const ItemDeCompra& item)
{
    return "CST/CSOSN informado no item é desconhecido: " + item.cst + "\nCorrija em F4, Editar.";
}

QString falhaDoCfop(const ItemDeCompra& item, int crt)
{
    // The second digit is read below by index, so a shorter code has to be turned away first.
    if (item.cfop.size() != 4)
        return "O código CFOP é inválido.";
    // The same digits mean different things in the two tables, CSOSN for the Simples and CST for
    // the normal regime, hence the flag.
    const CodTributario& tributo = fisco_CodTributario(item.cst, crt == crtSimples);
    const bool monofasico = item.cst.endsWith(cstMonofasicoCobrado);
    // In the normal regime the check of its ICMS names the code to take.
    if (tributo.tem(Icms::Outros) || (monofasico && crt != crtSimples))
        return {};
    // An unknown code is refused here for the Simples alone. In the normal regime falhaDoIcms does
    // it, when the line carries no ICMS.
    if (crt == crtSimples && !tributo.conhecido())
        return cstDesconhecido(item) + (monofasico ? gasEntraComo("500") : QString());
    const bool substituido =
        fisco_CstTributacao(item.cst, {.operacao = OperacaoFiscal::Entrada, .regime = crt, .pararEmCsosnRuim = true})
        == SituacaoTributaria::substituida;
    // The second digit of the CFOP tells the group: 1 for goods without tax substitution, 4 for
    // goods with it. A substituted line under 1102 is refused, and so is an ordinary one under
    // 1403, while 1556 passes with either. The four endings listed pass whatever the tax code
    // says.
    if (!QStringList{"106", "117", "119", "120"}.contains(item.cfop.mid(1))
        && item.cfop[1] == (substituido ? u'1' : u'4'))
        return "A situação tributária declarada (CST ou CSOSN) é inválida para o CFOP informado.\nItem "
            + item.identificacao() + ":  " + (crt == crtSimples ? "CSOSN " : "CST ") + item.cst + ", CFOP " + item.cfop
            + ".\nO CFOP " + (substituido ? "é de produto sem" : "exige") + " substituição tributária. Corrija um dos "
            + "dois em F4, Editar. Se a nota veio assim, pergunte ao contador qual.";
    return {};
}

QString falhaDoIcms(const ItemDeCompra& item)
{
    // Drops the first digit, the origin of the goods, and keeps the two of the taxation: "060"
    // gives "60". confereItens has made sure that there are three digits.
    const QString cst = soNumero(item.cst).mid(1, 2);
    const CodTributario& tributo = fisco_Cst(cst);
    // Full taxation means that the base covers at least the line's subtotal. A larger base passes.
    if (tributo.tem(Icms::Integral) && item.subtotal() > item.baseIcms) {
        return "Quando as últimas 2 casas do CST do item é \"00\", a Base de Cálculo do ICMS não pode ser menor que "
               "valor do item.";
    }
    // On a line of a few cents the ICMS rounds to nothing.
    const bool irrisorio = item.baseIcms > 0 && item.aliqIcms > 0 && item.baseIcms * item.aliqIcms / 100 < 0.01_rs;
    // A zero ICMS is a fault unless the code allows a purchase without it, the line is free of
    // charge or the amount is too small. An unknown code ends here as well, and gets its own
    // message because filling in base and rate would not cure it.
    if (!tributo.tem(Icms::CompraSemIcms) && item.valorIcms() == 0 && !item.gratuito() && !irrisorio) {
        if (!tributo.conhecido())
            return "O CST \"" + cst + "\" não é aceito aqui: troque-o em F4, Editar."
                + (cst == cstMonofasicoCobrado ? gasEntraComo("060") : QString());
        return "Quando as últimas 2 casas do CST do item é \"" + cst
            + "\" , a Base de Cálculo e Alíquota do ICMS deve ser informado.";
    }
    return {};
}

/// A supplier in the Simples names the credit of his typed lines in a note, and his totals leave it out. The receipt's
/// hold it.
void declaraCreditoDoSimples(Recebimento& compra)
{
    if (compra.crt != crtSimples)
        return;
    Currency base, icms;
    for (const ItemDeCompra& item : compra.itens) {
        // Imported lines stay out of the sum, so their ICMS is expected in the declared totals.
        if (fisco_SoCreditoDoComprador(item.cst, true) && !item.importado()) {
            base += item.baseIcms;
            icms += item.valorIcms();
        }
    }
    const TotaisDaCompra somas = compra.somas();
    // Both amounts must differ by exactly this credit. With 0.00 declared and lines that give a
    // base of 1000.00 and ICMS of 12.50, the declared pair becomes 1000.00 and 12.50. Any other
    // difference is left for confereTotais to report. A supplier who did include the credit fails
    // the test and already matches, so a second run changes nothing either.
    if (somas.baseIcms == compra.declarado.baseIcms + base && somas.valorIcms == compra.declarado.valorIcms + icms) {
        compra.declarado.baseIcms = somas.baseIcms;
        compra.declarado.valorIcms = somas.valorIcms;
    }
}

void confereTotais(const Recebimento& compra)
{
    const TotaisDaCompra somas = compra.somas();
    // Takes a pointer to the member, so the same field is read from the declared totals and from
    // the sums. The amounts must be equal to the last decimal; there is no tolerance.
    const auto compara = [&](Currency TotaisDaCompra::*campo, const QString& falha, const QString& lancado) {
        if (compra.declarado.*campo == somas.*campo)
            return;
        const QString soma = campo == &TotaisDaCompra::ipi ? CurrToStr(somas.ipi) : CurrToStr2(somas.*campo);
        AbortaComMsg(falha + CurrToStr2(compra.declarado.*campo) + "\n" + lancado + soma);
    };
    // What the header declares can be shared out among the lines.
    const auto comparaRateado = [&](Currency TotaisDaCompra::*campo, const QString& nome, const QString& falha,
                                    const QString& declarado, const QString& lancado) {
        // With nothing declared there is nothing to share out, and the excess lies in the lines,
        // so the button is not suggested.
        const QString comoRepartir =
            compra.declarado.*campo == 0 ? QString() : " Reparta-o entre os itens pelo botão \"Ratear: " + nome + "\".";
        compara(campo, falha + comoRepartir + "\n    " + nome + declarado, "    " + nome + lancado);
    };
    compara(&TotaisDaCompra::itens, "Valor total de itens não confere.\n    Valor Itens: ", "    Lançado: ");
    // Discounts of invoices issued up to 30 April 2011 are not compared. On later ones the user
    // with code 1 is let off too, unless the purchase has to be entered in the tax books.
    if (compra.emissao > QDate(2011, 4, 30) && (CodUsuarioLogado() != 1 || compra.deveEscriturar())) {
        comparaRateado(&TotaisDaCompra::desconto, "Desconto", "Desconto atribuído na nota não confere com os itens.",
                       " Nota: ", " Itens: ");
    }
    comparaRateado(&TotaisDaCompra::outros, "Outros", "O valor discriminado em Outros não confere.",
                   " Declarado: ", " Lançado: ");
    comparaRateado(&TotaisDaCompra::seguro, "Seguro", "O valor discriminado em Seguro não confere.",
                   " Declarado: ", " Lançado: ");
    comparaRateado(&TotaisDaCompra::frete, "Frete", "O valor discriminado em Frete não confere.",
                   " Nota: ", " Itens: ");
    compara(&TotaisDaCompra::icmsDeson,
            "Valor do ICMS desonerado não confere.\n    ICMS Deson. Nota: ", "    ICMS Deson. Itens: ");
    compara(&TotaisDaCompra::baseIcms,
            "Base de Cálculo de ICMS não confere.\n    Base Cálculo ICMS: ", "    Lançado: ");
    compara(&TotaisDaCompra::valorIcms, "Valor de ICMS não confere.\n    Valor ICMS: ", "    Lançado: ");
    compara(&TotaisDaCompra::baseSubst,
            "Base de Cálculo da Substituição Tributária não confere.\n    Base Cálculo ST: ", "    Lançado: ");
    compara(&TotaisDaCompra::valorSubst,
            "Valor de Substituição Tributária não confere.\n    Valor ST: ", "    Lançado: ");
    compara(&TotaisDaCompra::ipi, "Valor do IPI não confere.\n    Valor IPI: ", "    Lançado: ");
    // Comes last because a wrong part usually upsets the total too, and the message about the part
    // says more.
    compara(&TotaisDaCompra::total, "Valor total da nota não confere.\n   Total: ", "   Lançado: ");
}

void confereDocumento(Recebimento& compra)
{
    // Changes the caller's receipt, and confereChave relies on it when it compares the series.
    compra.serie = soNumero(compra.serie);
    // A series that reads as zero is refused for these paper models. Other models, NF-e among
    // them, may have series 0.
    if (StrToInt2(compra.serie) == 0 && QStringList{"01", "1B", "04"}.contains(compra.modelo))
        AbortaComMsg("Série inválida para o modelo informado.\nSe for um DANFE, escolha o modelo 55 - NF-e.");
    if (compra.temChave()) {
        // A key copied from paper in groups of four has 54 characters with its spaces. Without
        // them it has the 44 that confereChave counts.
        compra.chave = soNumero(compra.chave);
        confereChave(compra);
    }
}

void confereItens(Banco& banco, const Recebimento& compra, const ApontaItem& aponta)
{
    // One query for all products fills both sets, so the loop over the lines needs no database.
    // With a setting off its set stays empty: the parts are then not required, but those entered
    // must still add up.
    QSet<int> comLote, comGrade;
    for (const Linha& produto : banco.AbreSQL(
             "SELECT codigo, lote, EXISTS (SELECT FROM estqt WHERE codprod = e.codigo AND grade > 0) AS grade "
             "FROM estoque e WHERE codigo = ANY($1)",
             {compra.produtos()})) {
        if (tConfig::EstLote() && produto["lote"].logico())
            comLote << produto["codigo"].inteiro();
        if (tConfig::EstGradeCor() && produto["grade"].logico())
            comGrade << produto["codigo"].inteiro();
    }
    confereCada(compra, aponta, [&](const ItemDeCompra& item) -> QString {
        if (soNumero(item.cst).size() != 3)
            return cstDesconhecido(item);
        // A zero subtotal is accepted on a line that is free of charge, but a quantity of zero or
        // less is not.
        if (item.quant <= 0 || (item.subtotal() == 0 && !item.gratuito()))
            return "Há registro de item com subtotal não confirmado.";
        // Lots are demanded when both the product's record and ExigeLotes say so for this line.
        // Sizes are looked at once the lots are in order.
        const QString dosLotes =
            falhaDasPartes("Lote", item.partes.lotes, comLote.contains(item.codprod) && ExigeLotes(item), item);
        if (!dosLotes.isEmpty())
            return dosLotes;
        return falhaDasPartes("Grade/Cor", item.partes.gradesCor, comGrade.contains(item.codprod), item);
    });
}

void ChecaTributos(Recebimento& compra, const ApontaItem& aponta)
{
    if (compra.modelo == modeloOutros)
        return;
    if (compra.semCampo != 0) {
        AbortaComMsg("Esta nota tem " + CurrToStr2(compra.semCampo)
                     + " de imposto de importação, IPI devolvido ou serviços.\nO recebimento não tem campo para esse "
                       "valor, e a nota não pode ser finalizada aqui.");
    }
    confereCada(compra, aponta, [&](const ItemDeCompra& item) { return falhaDoCfop(item, compra.crt); });
    if (compra.crt != crtSimples)
        confereCada(compra, aponta, falhaDoIcms);
    declaraCreditoDoSimples(compra);
    confereTotais(compra);
}

} // namespace

void ConfereEmitente(const tMdlPessoa& emitente, const QString& outraFalta)
{
    // Gathers what is missing instead of stopping at the first, so that one visit to the record
    // can put it all right.
    QString faltas;
    // Counts digits after removing punctuation: 11 for a CPF, 14 for a CNPJ. The check digits are
    // not verified here.
    if (const auto digitos = soNumero(emitente.cpfCgc).size(); digitos != 11 && digitos != 14)
        faltas += " - CPF/CNPJ\n";
    if (emitente.endereco.trimmed().isEmpty() || emitente.cidade.trimmed().isEmpty())
        faltas += " - Endereço\n";
    if (!outraFalta.isEmpty())
        faltas += " - " + outraFalta + "\n";
    if (!faltas.isEmpty()) {
        AbortaComMsg("Favor atualizar o cadastro do Emitente e verificar o(s) seguinte(s) campo(s):\n" + faltas
                     + "Corrija em " + fichaDoFornecedor + '.');
    }
}

void ConfereRecebimento(const Recebimento& compra, const ApontaItem& aponta)
{
    ConfereEmitente(compra.fornecedor);
    confereDatas(compra);
    if (compra.itens.empty())
        AbortaComMsg("Item não lançado.");
    confereCada(compra, aponta, [](const ItemDeCompra& item) {
        return item.codprod == 0 ? "Produto não informado para o item " + item.nome.trimmed() + "." : QString();
    });
}

CompraCadastrada CompraDoDocumento(Banco& banco, const Recebimento& compra)
{
    const QStringList emPapelOuArquivo{"01", "NF", modeloNFe};
    QStringList iguais;
    if (emPapelOuArquivo.contains(compra.modelo)) {
        // Builds the reference that the same number would have under each of these models, from a
        // receipt that holds just model and number. For other models the list stays empty and
        // matches nothing.
        for (const QString& modelo : emPapelOuArquivo)
            iguais << Recebimento{.modelo = modelo, .numero = compra.numero}.refcia();
    }
    // The same reference is enough by itself, while one from another model must also have the same
    // total. Leading zeros of the series are ignored, so "001" equals "1" and "0" equals blank.
    // False sorts before true, so an exact reference wins over a related one, and then the lowest
    // code. The purchase itself and cancelled ones are left out.
    const auto outra =
        banco.linha("SELECT codigo, posicao, refcia, codfil FROM compra "
                    "WHERE fornec = $2 AND (refcia = $1 OR (refcia = ANY($5) AND valortot = $6)) AND posicao <> 'C' "
                    "  AND codigo <> $4 AND ltrim(trim(serie), '0') = ltrim($3, '0') ORDER BY refcia <> $1, codigo",
                    {compra.refcia(), compra.fornecedor.codigo, compra.serie.trimmed(), compra.codigo, iguais,
                     compra.declarado.total});
    if (!outra)
        return {};
    // ConfereDuplicidade compares this reference with refcia(), and trailing spaces would make
    // equal ones differ.
    return {(*outra)["codigo"].inteiro(), (*outra)["posicao"].texto(), (*outra)["refcia"].texto().trimmed(),
            (*outra)["codfil"].inteiro()};
}

QString ListaDaArquivada(const CompraCadastrada& compra)
{
    return Caminho::comprasEmAberto
        + (compra.filial == CodFilialAtual() ? QString() : QString(" da loja %1").arg(compra.filial));
}

void ConfereDuplicidade(Banco& banco, const Recebimento& compra)
{
    const CompraCadastrada outra = CompraDoDocumento(banco, compra);
    if (outra.codigo == 0)
        return;
    QString onde = QString("\nEle está no lançamento nº %1").arg(outra.codigo);
    // The references differ when the other was entered under another model, as paper against file.
    // The user would otherwise look for the wrong one.
    if (outra.refcia != compra.refcia())
        onde += ", como " + outra.refcia;
    if (outra.posicao == PosicaoCompra::arquivada)
        onde += ", em " + ListaDaArquivada(outra);
    AbortaComMsg("Documento de compra já cadastrado." + onde + '.');
}

void ConfereParaFinalizar(Banco& banco, Recebimento& compra, const ApontaItem& aponta)
{
    confereDocumento(compra);
    confereItens(banco, compra, aponta);
    ChecaTributos(compra, aponta);
}

void InformaPontosDeEstoque(Banco& banco, Recebimento& compra)
{
    const auto semPonto = [](const ItemDeCompra& item) { return item.local.isEmpty(); };
    // With ControleDepFechado on, goods can come in even if the receipt does not update the stock,
    // so they need a location then too.
    const bool entra = !compra.naoAtualizaEstoque || ConfigLigada("ControleDepFechado");
    if (!tConfig::EstQuantLoc() || compra.estoque != Estoque::deposito || !entra
        || std::ranges::none_of(compra.itens, semPonto))
        return;
    // Asked once for the whole receipt. The answer goes to the lines without a location, and the
    // others keep theirs.
    const QString ponto = est_SolicitaPontoDeEstoque(est_CarregaLocaisEstoque(banco));
    for (ItemDeCompra& item : compra.itens) {
        if (semPonto(item))
            item.local = ponto;
    }
}

QString InicioDaChave(const Recebimento& compra)
{
    const tPessoa& emitente = compra.fornecedor;
    const QString serie = soNumero(compra.serie);
    // A supplier with a CPF gets no start, since the key is built here around a CNPJ of 14 digits.
    if (emitente.uf.isEmpty() || !EhCnpj(emitente.cpfCgc) || serie.isEmpty() || !compra.emissao.isValid())
        return {};
    // State 2, year and month 4, CNPJ 14, model 2 and series 3 make the 25 digits. State 35, March
    // 2021, model 55 and series 1 give "352103", the CNPJ and "55001".
    return ComZeros(2, CodigoIbgeUF(emitente.uf)) + compra.emissao.toString("yyMM") + soNumero(emitente.cpfCgc)
        + compra.modelo + ComZeros(3, serie.toInt());
}

QString ChaveDigitada(const QString& texto, const QString& inicio)
{
    const QString digitos = soNumero(texto);
    // An empty start is a prefix of any text, so then the digits are taken as they are.
    const QString depois = digitos.startsWith(inicio) ? digitos.mid(inicio.size()) : digitos;
    // A start of 25 digits with a scanned key behind it makes 69, and the 44 after the start are
    // the key. With 19 digits typed on, the rest is too short to be a key, so start and rest stay
    // together as 44. Surplus digits are cut off.
    return depois.size() == digitosDaChave ? depois : digitos.left(digitosDaChave);
}
