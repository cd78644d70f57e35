/*
 * Holds the rules of the register of people, which covers customers, suppliers, carriers and
 * others in one table. It translates relationship types, recognises repeated documents, refuses to
 * delete whoever is still referred to, checks the boarding order on a route, and reads or saves
 * notes. The checks named Exige abort with a message for the user, while the others return an
 * answer and leave the decision to the caller. Only GravaObservacoesDoCliente writes.
 */
#include "finance/cliente/CadastroCliente.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "finance/Pessoa.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

// Relacionamentos lists the names in this order. The letters must be upper case, since
// ClassificaTpCad compares them with upper-case text.
const std::pair<QString, QString> relacionamentos[] = {
    {TipoCadastro::cliente, "Cliente"},
    {TipoCadastro::fornecedor, "Fornecedor"},
    {TipoCadastro::fabricante, "Fabricante"},
    {TipoCadastro::representante, "Representante"},
    {TipoCadastro::transportadora, "Transportadora"},
    {TipoCadastro::outros, "Outros"},
};

} // namespace

QStringList Relacionamentos()
{
    QStringList nomes;
    for (const auto& [letra, nome] : relacionamentos)
        nomes << nome;
    return nomes;
}

// Works both ways: a letter gives its name and a name gives its letter, whatever the case or the
// blanks around it. Other text of two or more characters gives its first letter, so "Fornecedores"
// gives "F"; an empty text or an unknown single character aborts.
QString ClassificaTpCad(const QString& texto)
{
    const QString procurado = texto.trimmed().toUpper();
    for (const auto& [letra, nome] : relacionamentos) {
        if (procurado == letra)
            return nome;
        if (procurado == nome.toUpper())
            return letra;
    }
    if (procurado.size() > 1)
        return procurado.left(1);
    AbortaComMsg("Falha ao reconhecer o relacionamento de '" + texto + "'.");
}

bool FornecedorOuFabricante(const QString& tpCad)
{
    return tpCad == TipoCadastro::fornecedor || tpCad == TipoCadastro::fabricante;
}

bool CpfCgcIdentifica(const QString& cpfCgc)
{
    // Only the length is judged, after the punctuation is removed; the check digits are not
    // verified. "000.000.000-00" is a filler that many people may share, so it identifies nobody.
    const QString digitos = soNumero(cpfCgc);
    return (digitos.size() == 11 || digitos.size() == 14) && digitos != "00000000000";
}

bool CpfCgcDeOutroCliente(Banco& banco, int cliente, const QString& cpfCgc)
{
    if (!CpfCgcIdentifica(cpfCgc))
        return false;
    const QString guardado = banco.escalar("SELECT cpfcgc FROM cliente WHERE codigo = $1", {cliente}).texto();
    // A document equal to the stored one, punctuation aside, is not searched again, so a customer
    // whose document did not change raises no warning.
    return soNumero(guardado) != soNumero(cpfCgc)
        && banco.escalar("SELECT usp_ChecaDuplicidadeCliente($1, $2)", {cliente, cpfCgc}).inteiro() > 0;
}

Sql ClientesComCpfCgc(const QString& cpfCgc)
{
    // The text is compared as given, so it must be punctuated as in the table.
    return {R"(SELECT codigo AS "Código", nome AS "Nome" FROM cliente WHERE cpfcgc = $1 ORDER BY codigo)", {cpfCgc}};
}

void ExigePessoaSemDocumentos(Banco& banco, int pessoa)
{
    if (pessoa == consumidorSemCadastro)
        AbortaComMsg("Não é possível excluir o registro.\nEle recebe as vendas sem cliente.");
    // Any row blocks the deletion here, whatever its state. The union takes its column name from
    // the first SELECT, so resp also stands for suppliers, carriers and representatives.
    if (banco.linha(R"(SELECT 1 FROM (SELECT resp FROM credito UNION ALL SELECT resp FROM venda
                                      UNION ALL SELECT resp FROM davpre UNION ALL SELECT resp FROM admc
                                      UNION ALL SELECT fornec FROM compra UNION ALL SELECT resp FROM fc_nf
                                      UNION ALL SELECT transport FROM fc_nf UNION ALL SELECT reptante FROM davpre
                                      UNION ALL SELECT reptante FROM at_pedido
                                      UNION ALL SELECT at_transport FROM at_pedido) m
                       WHERE resp = $1 LIMIT 1)",
                    {pessoa}))
        AbortaComMsg("Não é possível excluir o registro.\n"
                     "Há créditos, vendas, compras, notas fiscais ou cartões vinculados a ele.");
    // These block only while open: rows in position 'F' or 'C' are passed over.
    if (banco.linha(R"(SELECT 1 FROM (SELECT resp, posicao FROM at_consig UNION ALL SELECT fornec, posicao FROM pedido
                                      UNION ALL SELECT resp, posicao FROM at_orcped
                                      UNION ALL SELECT reptante, posicao FROM at_orcped
                                      UNION ALL SELECT resp, posicao FROM movintc
                                      UNION ALL SELECT reptante, posicao FROM movintc) m
                       WHERE resp = $1 AND posicao NOT IN ('F', 'C') LIMIT 1)",
                    {pessoa}))
        AbortaComMsg("Não é possível excluir o registro.\n"
                     "Há consignações, pedidos de compra, orçamentos ou movimentos internos em aberto com ele.");
}

void ExigePessoaSemMovimento(Banco& banco, int pessoa)
{
    ExigePessoaSemDocumentos(banco, pessoa);
    // Receivables and payables count whether or not they are settled.
    if (banco.linha("SELECT 1 FROM receber WHERE resp = $1 UNION ALL SELECT 1 FROM pagar WHERE resp = $1 LIMIT 1",
                    {pessoa}))
        AbortaComMsg("Não é possível excluir o registro.\nHá títulos vinculados a ele.");
}

std::optional<ConflitoDeEmbarque> ConfereOrdemDeEmbarque(Banco& banco, int cliente, int rota, int ordem)
{
    // Without a route or an order there is no place to dispute.
    if (rota <= 0 || ordem <= 0)
        return std::nullopt;
    // The customer is left out, so keeping one's own place is no conflict. The free place comes
    // after the last one and gaps are not reused: with others at 1, 2 and 5, asking for 2 names
    // its occupant and offers 6.
    const auto outro = banco.linha(R"(WITH rota AS (SELECT * FROM cliente WHERE at_rota = $2 AND codigo <> $1)
                                      SELECT codigo || '.' || nome AS ocupante,
                                             (SELECT max(ordembarque) + 1 FROM rota) AS livre
                                      FROM rota WHERE ordembarque = $3 ORDER BY codigo)",
                                   {cliente, rota, ordem});
    if (!outro)
        return std::nullopt;
    return ConflitoDeEmbarque{(*outro)["ocupante"].texto(), (*outro)["livre"].inteiro()};
}

bool TemVisitasEmAberto(Banco& banco, int cliente)
{
    // The item must be in status 'A' and its visit not in position 'C'; an item of such a visit
    // does not count, even with status 'A'.
    return banco
        .linha(R"(SELECT 1 FROM at_visitai i JOIN at_visita v ON v.codigo = i.codvisita
                  WHERE i.status = 'A' AND i.resp = $1 AND v.posicao <> 'C' LIMIT 1)",
               {cliente})
        .has_value();
}

QString UltimaAlteracaoDoCliente(Banco& banco, int cliente)
{
    // concat treats a null as empty, so a user who is no longer registered still appears by
    // number, as "12."; with || the whole text would be null.
    const auto linha = banco.linha(R"(SELECT c.ultaltera, concat(c.useratu, '.', u.nome) AS usuario
                                      FROM cliente c LEFT JOIN usuario u ON u.codigo = c.useratu
                                      WHERE c.codigo = $1 AND c.useratu > 0)",
                                   {cliente});
    if (!linha)
        return {};
    return "Alterado por último em " + FormataDataHora((*linha)["ultaltera"].dataHora()) + " por "
        + (*linha)["usuario"].texto();
}

Sql ItensDeServicoDoCliente(int cliente)
{
    // The same columns serve vehicles and animals, and only their titles change: modelo is a
    // vehicle's model or an animal's name.
    const char* veiculos = R"(modelo AS "Modelo", fabricante AS "Fabricante", placa AS "Placa", ano AS "Ano")";
    const char* animais = R"(modelo AS "Nome", fabricante AS "Raça", sexo AS "Sexo", nascimento AS "Nascimento")";
    return Sql(R"(SELECT codigo AS "Código",)") + (tConfig::ServCtrl() == 2 ? animais : veiculos)
        + Sql(R"(, cor AS "Cor" FROM itemse WHERE pessoa = $1 ORDER BY codigo)", {cliente});
}

QString ObservacoesDoCliente(Banco& banco, int cliente)
{
    return banco.escalar("SELECT o.obs FROM cliente c JOIN obs o ON o.codigo = c.obs WHERE c.codigo = $1", {cliente})
        .texto();
}

// Saves only if the notes are still as the caller read them in antes. If someone changed them
// meanwhile, nothing is written and the current text is returned; an empty optional means that
// they were saved.
std::optional<QString> GravaObservacoesDoCliente(Banco& banco, int cliente, const QString& antes, const QString& texto)
{
    Transacao transacao(banco);
    // The lock comes before the comparison, so that two saves for the same customer take turns.
    // Otherwise both could find antes unchanged, and the second would overwrite the first.
    int codigo = banco.escalar("SELECT obs FROM cliente WHERE codigo = $1 FOR UPDATE", {cliente}).inteiro();
    if (const QString atual = ObservacoesDoCliente(banco, cliente); atual != antes)
        return atual;
    // The first note takes a new number and links the customer to it; later ones reuse that
    // number.
    if (codigo == 0) {
        codigo = PegaProximoNumero(banco, "OBS");
        banco.ExecutaSQL("UPDATE cliente SET obs = $2 WHERE codigo = $1", {cliente, codigo});
    }
    // One statement serves both cases: it inserts under a new number and updates under an existing
    // one.
    banco.ExecutaSQL("INSERT INTO obs (codigo, obs) VALUES ($1, $2) ON CONFLICT (codigo) DO UPDATE SET obs = $2",
                     {codigo, texto});
    transacao.confirma();
    return std::nullopt;
}
