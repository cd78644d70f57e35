/*
 * Saves a purchase receipt in one transaction, as a draft or as finished goods. GravaRecebimento
 * first settles how the goods arrived, which may ask the user, and then hands the answer to
 * GravacaoDaCompra. That class reserves the document, locks the products, writes header, lines and
 * factors, and then either posts the purchase or keeps its XML. Its steps share the code, the
 * position and the product data read under lock, so their order matters. The functions at the end
 * stand apart from that transaction: they warn, print and store the imported file.
 */
#include "purchasing/recebimento/Gravacao.h"

#include "core/CadastrosCitados.h"
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "fiscal_files/Escrituracao.h"
#include "fiscal_files/RegrasFiscais.h"
#include "nfce/GuardaNotas.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/TransacaoDesfeita.h"
#include "purchasing/PedidoCompra.h"
#include "purchasing/Vinculos.h"
#include "purchasing/recebimento/Colunas.h"
#include "purchasing/recebimento/Conferencia.h"
#include "purchasing/recebimento/Entrada.h"
#include "stock/Abate.h"
#include "stock/Arquivamento.h"
#include "stock/Estoque.h"
#include "stock/Lancamento.h"
#include "stock/Locais.h"
#include "stock/NomesDeProdutos.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

// Answers the entry CFOP of a line. A supplier's CFOP that isn't made of digits goes to the rules
// as 0, which is accepted only where the product's type has a CfopTributado of its own; otherwise
// the save stops here.
int GetCfopDestino(const RegrasFiscais& regras, const QString& tipoDoProduto, const ItemDeCompra& item)
{
    const bool informado = SoTemDigitos(item.cfop);
    if (!informado && regras.tipos.PegaRegistro(tipoDoProduto).CfopTributado == 0)
        AbortaComMsg("CFOP não informado para o item " + item.identificacao() + ".");
    return regras.CfopDeEntrada(tipoDoProduto, informado ? item.cfop.toInt() : 0);
}

// One save, run once. It keeps references to the bank and the receipt, so both must outlive it.
class GravacaoDaCompra {
public:
    GravacaoDaCompra(Banco& banco, const Recebimento& compra, ModoDeSalvar modo, const ChegadaDasMercadorias& chegada)
        : m_banco(banco)
        , m_compra(compra)
        , m_finaliza(modo == ModoDeSalvar::Finalizar)
        , m_chegada(chegada)
    {
    }

    // Each step leans on those before: reservaDocumento sets m_codigo, and travaProdutos fills
    // m_cadastros, which the lines, the factors and the posting read. A step that aborts leaves
    // before confirma(), so nothing of the save is kept.
    int executa()
    {
        Transacao transacao(m_banco);
        reservaDocumento();
        ExigeCadastros(m_banco,
                       {{Dados::tPessoa, {m_compra.fornecedor.codigo}}, {Dados::tEstoque, m_compra.produtos()}});
        travaProdutos();
        MsgStatus("Salvando os dados da nota...");
        gravaCabecalho();
        MsgStatus("Atualizando os Itens...");
        gravaItens();
        gravaFatores();
        // compraxml is written only for a purchase that stays open; finishing doesn't touch it.
        if (m_finaliza)
            finaliza();
        else
            guardaXml();
        MsgStatus("Aplicando commit...");
        transacao.confirma();
        return m_codigo;
    }

private:
    // Claims the document for this transaction and settles m_codigo and m_posicao. The advisory
    // lock is keyed by supplier and number, so supplier 12 with invoice 345 locks "compra|12|345"
    // until the transaction ends, even if no row exists yet to be locked.
    void reservaDocumento()
    {
        // Whatever its model: see CompraDoDocumento.
        m_banco.enfileira("SELECT pg_advisory_xact_lock(hashtextextended($1, 0))",
                          {QString("compra|%1|%2").arg(m_compra.fornecedor.codigo).arg(m_compra.numero)});
        // Must follow the lock: two stations saving the same invoice at once could otherwise both
        // find no duplicate.
        ConfereDuplicidade(m_banco, m_compra);
        // Code 0 is a purchase not saved before. It has no row to lock, no version to compare and
        // no lines to delete, and m_posicao keeps its initial value.
        if (m_compra.codigo == 0) {
            m_codigo = PegaProximoNumero(m_banco, "COMPRA");
            return;
        }
        m_codigo = m_compra.codigo;
        // FOR UPDATE holds the row, so that no other station can finish or cancel the purchase
        // between this check and the commit. The position read is also what a draft is saved with
        // again, so a locked one stays locked.
        m_posicao = m_banco.escalar("SELECT posicao FROM compra WHERE codigo = $1 FOR UPDATE", {m_codigo}).texto();
        if (m_posicao != PosicaoCompra::arquivada && m_posicao != PosicaoCompra::travada)
            AbortaComMsg("Esta compra não está mais em aberto: foi finalizada ou cancelada em outra estação.");
        // Compared under the row lock and before it advances, so a save made elsewhere since this
        // receipt was opened is refused instead of overwritten.
        m_compra.versao->confere(m_banco);
        m_compra.versao->avanca(m_banco);
        MsgStatus("Apagando dados anteriores...");
        // The lines are written anew with fresh sequence numbers, so the old ones go first; a line
        // taken off the receipt would otherwise remain.
        m_banco.enfileira("DELETE FROM icompra WHERE codigo = $1", {m_codigo});
    }

    // Locks the products and reads what they had before this purchase. A product that isn't found
    // gets no entry in m_cadastros, which gravaItens turns into an error.
    void travaProdutos()
    {
        QList<int> produtos = m_compra.produtos();
        // The posting also moves the parts that a carcass yields, so they are locked here together
        // with the products bought.
        if (m_finaliza && ConfigLigada("EstRendimentoBovino"))
            produtos += est_PartesDoAbate(m_banco, produtos);
        // The lock is the first statement of the batch and the reading the second, so the values
        // in respostas[1] can't be changed by another station that takes the same lock.
        const std::vector<Resultado> respostas =
            m_banco.AbreVarias({{"SELECT usp_TravaProdutos($1)", {produtos}},
                                "SELECT codigo, tipo, fatorc, custo, icms_sai, aliquota FROM" + SqlTabelaEstoqueFilial()
                                    + Sql("e WHERE codigo = ANY($1)", {produtos})});
        for (const Linha& linha : respostas[1]) {
            m_cadastros[linha["codigo"].inteiro()] = {.tipo = linha["tipo"].texto(),
                                                      .fator = linha["fatorc"].valor(),
                                                      .custo = linha["custo"].valor(),
                                                      .icmsSai = linha["icms_sai"].texto(),
                                                      .aliquota = linha["aliquota"].inteiro()};
        }
    }

    // Writes the header through one list of columns for both insert and update. A draft keeps
    // whatever access key it has; a finished purchase keeps it only when its model is modeloNFe.
    void gravaCabecalho()
    {
        // Once finished, an NFC-e does without.
        const bool guardaChave = m_finaliza ? m_compra.modelo == modeloNFe : m_compra.temChave();
        Atribuicoes valores{{"refcia", m_compra.refcia()},
                            {"posicao", m_finaliza ? PosicaoCompra::finalizada : m_posicao},
                            {"emissao", m_compra.emissao},
                            {"dtentrada", m_compra.dtEntrada},
                            {"serie", m_compra.serie.trimmed()},
                            {"fornec", m_compra.fornecedor.codigo},
                            {"pagto", m_compra.pagto},
                            {"fretec", m_compra.freteC},
                            {"ratfretec", m_compra.rateioFrete},
                            {"dtstatus", m_agora},
                            {"useratu", CodUsuarioLogado()},
                            {"estoque", tConfig::EstQuantLoc() ? QString("") : m_compra.estoque},
                            {"npedido", NuloSeZero(m_compra.pedido)},
                            {"semcampo", m_compra.semCampo},
                            {"modofrete", m_compra.modoFrete},
                            {"icmsret", m_compra.icmsRet},
                            {"codfil", CodFilialAtual()},
                            {"crt", m_compra.crt},
                            {"chavenfe", guardaChave ? m_compra.chave : QString("")},
                            {"nferef", m_compra.notasReferidas},
                            {"outroscustos", m_compra.outrosCustos},
                            {"obs", m_compra.obs},
                            {"atucustoitem", !m_compra.naoAtualizaCusto},
                            {"atuestoque", !m_compra.naoAtualizaEstoque},
                            {"supfornecped", NuloSeZero(m_compra.supervisorFornec)}};
        // Pairs a column with a member of the declared totals, so a total added to dosTotais
        // reaches both the insert and the update.
        for (const auto& [coluna, campo] : ColunasDaCompra::dosTotais)
            valores.push_back({coluna, m_compra.declarado.*campo});
        // The code is the key of the update, so it joins the values only for a new row.
        if (m_compra.codigo != 0)
            return m_banco.enfileira(SqlAtualiza("compra", valores, {"codigo = $1", {m_codigo}}));
        valores.push_back({"codigo", m_codigo});
        m_banco.enfileira(SqlInsere("compra", valores));
    }

    void gravaItens()
    {
        int seq = 0;
        for (const ItemDeCompra& item : m_compra.itens) {
            // Has to come before m_cadastros[...], since operator[] of a QHash would insert an
            // empty entry for a missing product and the line would go on without a type.
            if (!m_cadastros.contains(item.codprod))
                AbortaComMsg("Produto não encontrado para o item " + item.identificacao() + ".");
            const int cfopDestino = GetCfopDestino(m_regras, m_cadastros[item.codprod].tipo, item);
            // A draft may be kept with entry CFOP 0, to be settled later; finishing may not.
            if (m_finaliza && cfopDestino == 0)
                AbortaComMsg("Não foi possível identificar CFOP de Entrada para o item " + item.identificacao() + ".");
            gravaItem(item, ++seq, cfopDestino);
        }
    }

    void gravaItem(const ItemDeCompra& item, int seq, int cfopDestino)
    {
        // The split into sizes and lots is stored only while the purchase is open. On finishing,
        // the column gets an empty one, while DaEntradaNaCompra is handed the full split inside
        // m_compra. An empty package barcode is stored as null, and an empty place as -1.
        Atribuicoes valores{{"codigo", m_codigo},
                            {"seq", seq},
                            {"codprod", item.codprod},
                            {"un", item.un},
                            {"partes", TextoDasPartes(m_finaliza ? b_ItensLancSeq() : item.partes)},
                            {"emunidades", item.emUnidades},
                            {"eanemb", item.eanEmb.isEmpty() ? std::nullopt : std::optional(item.eanEmb)},
                            {"cst", item.cst},
                            {"cfop", StrToIntEstrito(item.cfop)},
                            {"cfop_dest", cfopDestino},
                            {"codre", item.codre},
                            {"codre_auto", item.codreManual},
                            {"cstprod", item.cstVenda},
                            {"icmprod", item.aliqVenda},
                            {"localdep", item.local.isEmpty() ? -1 : NumeroDoLocal(item.local)},
                            {"desc_comp", item.descComp.trimmed()},
                            {"motivo_deson", item.motivoDeson.trimmed()}};
        for (const auto& [coluna, campo] : ColunasDaCompra::doItem)
            valores.push_back({coluna, item.*campo});
        for (const auto& [coluna, campo] : ColunasDaCompra::daNota)
            valores.push_back({coluna, item.daNota.*campo});
        m_banco.enfileira(SqlInsere("icompra", valores));
    }

    // Saving a draft again replaces its stored file and proposed entry. A receipt without a file
    // returns early and leaves any row already there as it is.
    void guardaXml()
    {
        if (m_compra.xml.conteudo.isEmpty())
            return;
        m_banco.enfileira("INSERT INTO compraxml (codigo, nome, conteudo, entradaproposta) VALUES ($1, $2, $3, $4) "
                          "ON CONFLICT (codigo) DO UPDATE SET nome = excluded.nome, conteudo = excluded.conteudo, "
                          "entradaproposta = excluded.entradaproposta",
                          {m_codigo, m_compra.xml.nome, m_compra.xml.conteudo, m_compra.entradaProposta});
    }

    /// Whether another line still has the product by the factor that it had: the changed line is of another package.
    bool outraLinhaMantemOFator(const ItemDeCompra& alterada) const
    {
        // With 12 in the registry, a line changed to 24 next to an unchanged line at 12 answers
        // true, and the product stays at 12. The changed line can't match itself, because
        // fatorDoProduto() holds for it.
        const QList<Currency> anteriores{alterada.fatorProposto, m_cadastros[alterada.codprod].fator};
        return std::ranges::any_of(m_compra.itens, [&](const ItemDeCompra& item) {
            return item.codprod == alterada.codprod && !item.fatorDoProduto() && !item.emUnidades
                && anteriores.contains(item.fator);
        });
    }

    /// The factor that the buyer changed on a product's last line becomes the product's, at every store.
    void gravaFatores()
    {
        // With this setting on, a purchase never changes a product's factor.
        if (ConfigLigada("BloqueiaAlteFatProd"))
            return;
        // Keyed by product, so a later line overwrites an earlier one: 12 and then 24 for the same
        // product leave 24. Returned lines don't count.
        std::map<int, Currency> fatores;
        for (const ItemDeCompra& item : m_compra.itens) {
            if (item.fatorDoProduto() && !item.devolvido() && !outraLinhaMantemOFator(item))
                fatores[item.codprod] = item.fator;
        }
        QList<MudancaDeCadastro> log;
        for (const auto& [produto, fator] : fatores) {
            // Taken from what travaProdutos read. An equal factor writes nothing and logs nothing.
            const Currency anterior = m_cadastros[produto].fator;
            if (fator == anterior)
                continue;
            // Neither update filters by store, which is what makes the factor the same in all of
            // them.
            m_banco.enfileira("UPDATE estoque SET fatorc = $2 WHERE codigo = $1", {produto, fator});
            m_banco.enfileira("UPDATE estoque_aux SET fatorc = $2 WHERE codigo = $1", {produto, fator});
            // In small letters, which tell it from a change made in the registry. See FatoresPropostos.
            log << MudancaDeCadastro{produto, "ESTOQUE", "fatorc", CurrToStr(anterior), CurrToStr(fator)};
        }
        est_GravaLogsCad(m_banco, log);
    }

    // Runs after header, lines and factors are written. m_cadastros still has the factors from
    // before gravaFatores, as the posting needs the products as they stood. The booking gets only
    // the code, so it depends on the rows already saved in this transaction.
    void finaliza()
    {
        DaEntradaNaCompra(m_banco, m_compra, m_codigo, m_cadastros, m_agora, m_chegada);
        if (m_compra.pedido > 0) {
            MsgStatus("Atualizando status de Pedido...");
            AtualizaPosicaoPedidoCompra(m_banco, m_compra.pedido, EntregasDoPedido::Compras);
        }
        if (m_compra.deveEscriturar())
            Escrit_EscrituraEntrada(m_banco, m_codigo, m_regras);
    }

    Banco& m_banco;
    const Recebimento& m_compra;
    const bool m_finaliza;
    const ChegadaDasMercadorias m_chegada;
    // Initialised from m_banco, so it must stay declared below it: members are initialised in the
    // order of their declaration.
    const RegrasFiscais m_regras = Escrit_CarregaRegras(m_banco); ///< Read before anything is locked.
    // One moment for the whole save, so the header's dtstatus and the stock posting agree.
    const QDateTime m_agora = Agora();
    int m_codigo = 0;
    QString m_posicao = PosicaoCompra::arquivada;
    ProdutosAntes m_cadastros;
};

/// What of a customer's own return is in stock already, as it came back with its sale.
QuantNaGrade jaVoltou(Banco& banco, const Recebimento& compra)
{
    // Only a receipt that refers to other invoices and moves stock can have goods back already.
    if (compra.notasReferidas.isEmpty() || compra.naoAtualizaEstoque)
        return {};
    QuantNaGrade aEntrar;
    // Adds up the units by product, size and colour, so two lines with the same key become one
    // amount. A line of 5 split into 3 and 2 gives two keys; a line without sizes counts whole
    // under its product alone.
    for (const ItemDeCompra& item : compra.itens) {
        for (const b_GradesCorItem& parte : item.partes.gradesCor)
            aEntrar[{item.codprod, parte.grade, parte.cor}] += parte.quant;
        if (item.partes.gradesCor.isEmpty())
            aEntrar[{item.codprod}] += item.unidades();
    }
    return JaVoltouComAVenda(banco, {.chaves = compra.notasReferidas}, aEntrar);
}

} // namespace

// The question about the arrival comes before the transaction, so no lock is held while the user
// thinks. A draft posts nothing and takes the default arrival.
int GravaRecebimento(Banco& banco, const Recebimento& compra, ModoDeSalvar modo)
{
    const ChegadaDasMercadorias chegada = modo == ModoDeSalvar::Finalizar
        ? ConfirmaChegada(banco, compra, jaVoltou(banco, compra))
        : ChegadaDasMercadorias();
    try {
        const StatusEmCurso status("Aguarde...");
        return GravacaoDaCompra(banco, compra, modo, chegada).executa();
    } catch (const Erro& erro) {
        // Relied on not to return, since no code is answered after it.
        RelataTransacaoDesfeita(erro);
    }
}

bool TemContasAPagar(const Recebimento& compra)
{
    // A purchase paid in cash still counts if it has freight, be it the invoice's own or the
    // separate freteC.
    return compra.pagto == PagtoCompra::prazo || compra.declarado.frete + compra.freteC > 0;
}

void AvisaDosInativos(Banco& banco, const Recebimento& compra)
{
    QList<int> inativos;
    for (const Linha& produto : banco.AbreSQL("SELECT codigo FROM estoque WHERE codigo = ANY($1) AND situacao = $2",
                                              {compra.produtos(), SituacaoProduto::inativo}))
        inativos << produto[0].inteiro();
    if (!inativos.isEmpty())
        Alo("Estes produtos da compra estão inativos, e os caixas não os vendem:" + est_NomesDeProdutos(banco, inativos)
            + "\n\nPara vendê-los, desmarque \"Inativar\" em " + Caminho::cadastroDeProdutos + " (F4, Estoque).");
}

void ImprimeAbatesDaCompra(Banco& banco, int compra)
{
    if (!ConfigLigada("EstRendimentoBovino"))
        return;
    // One purchase may have several slaughters; each has the purchase's code in processo and is
    // printed in turn.
    for (const Linha& abate :
         banco.AbreSQL("SELECT codigo FROM est_mov_abate WHERE processo = $1 ORDER BY codigo", {compra}))
        est_ImprimeRendimentoAbate(banco, abate[0].inteiro());
}

void ArquivaXmlCompra(const Recebimento& compra)
{
    const auto& [arquivo, conteudo] = compra.xml;
    if (conteudo.isEmpty())
        return;
    const EsperaPastaCompartilhada pedida; // Or the file would stay on this machine after a short outage.
    const QString compartilhada = PastaCompartilhadaPresente();
    // A CNPJ is usually written with a slash, which would open another folder in the path, so only
    // its digits are used. The month has no leading zero: March is "3".
    const QString pasta = (compartilhada.isEmpty() ? PastaSistema() : compartilhada) + "XmlsCompras/"
        + soNumero(PegaFilialAtual().cnpj) + "/" + QString::number(compra.dtEntrada.month()) + "/";
    const QString chave = soNumero(compra.chave);
    // Tries the imported name first and then the access key, or refcia() if there is no key. A
    // free name is written and ends the search; a taken one with the same content means the file
    // is archived already, so repeating the call adds no copy.
    for (const QString& nome : {arquivo, (chave.isEmpty() ? compra.refcia() : chave) + ".xml"}) {
        if (!QFileInfo::exists(pasta + nome))
            return GravaArquivo(pasta + nome, conteudo);
        if (LeArquivo(pasta + nome) == conteudo)
            return;
    }
}

void EnviaXmlCompra(const Recebimento& compra)
{
    if (compra.xml.conteudo.isEmpty() || !tConfig::GuardaNotasCompras())
        return;
    const StatusEmCurso status("Enviando XMl para o ambiente Guarda de Notas");
    const QString arquivo = PastaTemp() + "compra.xml";
    // Set before the file is written, so the temporary copy is removed even when writing or
    // sending fails.
    const auto apaga = qScopeGuard([&] { deleteFile2(arquivo); });
    GravaArquivo(arquivo, compra.xml.conteudo);
    MsgStatus(EnviaGuardaNotas(arquivo));
}
