/*
 * Sets up a till: creates or updates the database, adds a store if one is described, adds the
 * first user if there is none, and writes this folder's settings. init makes its refusals in
 * order, first those that need no database. The schema, store and user share one transaction, so a
 * refusal halfway leaves them unconfirmed. A database created by AbreOuCriaBanco is outside it and
 * stays, and the next run simply finds it.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Filial.h"
#include "core/PastaCompartilhada.h"
#include "core/Usuarios.h"
#include "core/fiscal/InscricaoEstadual.h"
#include "fiscal_devices/paf/Ead.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/Versao.h"
#include "schema/Atualizacao.h"

namespace {

constexpr int usuarioMestre = 1;

/// The first two of an IBGE code's seven digits are its state's.
constexpr int codigosPorEstado = 100'000;

// Used twice: ComandoInit offers these options, and filialDescrita looks for them to learn whether
// a store is described. An option added here for another purpose would make `init` expect a whole
// store.
QList<QCommandLineOption> opcoesDaFilial()
{
    return {
        {"name", "A razão social de uma loja nova.", "texto"},
        {"trade-name", "O nome fantasia (opcional).", "texto"},
        {"cnpj", "O CNPJ.", "número"},
        {"ie", "A inscrição estadual.", "número"},
        {"regime", "1 Simples Nacional, 2 Simples acima do sublimite, 3 normal.", "1|2|3"},
        {"street", "A rua.", "texto"},
        {"number", "O número na rua (opcional).", "número"},
        {"district", "O bairro.", "texto"},
        {"city", "O código da cidade no IBGE.", "código"},
        {"city-name", "O nome da cidade, se não é uma capital.", "texto"},
        {"cep", "O CEP.", "número"},
        {"phone", "O telefone (opcional).", "número"},
    };
}

/// The store that the options describe; none when they say nothing of one.
std::optional<tMdlFilial> filialDescrita(const Argumentos& argumentos, int codigo)
{
    // One of them is enough to count as a description, and then those read with exigido must all
    // be there. "--store 2" alone describes nothing and joins an existing store.
    if (std::ranges::none_of(opcoesDaFilial(),
                             [&](const auto& opcao) { return argumentos.tem(opcao.names().first()); }))
        return std::nullopt;
    tMdlFilial filial{
        .codigo = codigo,
        .nome = argumentos.exigido("name"),
        .fantasia = argumentos.texto("trade-name"),
        .cnpj = FormataCPFCNPJ(argumentos.exigido("cnpj")),
        .inscEst = argumentos.exigido("ie"),
        .endereco = argumentos.exigido("street"),
        .numero = argumentos.tem("number") ? argumentos.inteiro("number", 0, 999'999) : 0,
        .bairro = argumentos.exigido("district"),
        .cep = FormataCEP(argumentos.exigido("cep")),
        .fone = soNumero(argumentos.texto("phone")),
        .enquadFisco = argumentos.inteiro("regime", 1, 3),
    };
    // Not above: g++ 12 frees a nested structure twice when a later field throws.
    filial.cidade = {.codigo = argumentos.inteiro("city", 1'000'000, 9'999'999), .nome = argumentos.texto("city-name")};
    if (!ValidaCNPJ(filial.cnpj))
        throw ErroDeUso("--cnpj não é um CNPJ válido.");
    // Counts digits only, so the punctuation in a formatted CEP does not matter.
    if (soNumero(filial.cep).size() != 8)
        throw ErroDeUso("--cep tem de ter 8 dígitos.");
    return filial;
}

/// Registers the city when it is new, and answers its state.
QString garanteCidade(Banco& banco, const tMdlCidade& cidade)
{
    // A known city settles the state by itself; --city-name is then not needed, and is ignored if
    // given.
    if (const auto conhecida = CarregaCidade(banco, cidade.codigo))
        return conhecida->uf;
    // The state is taken from any city with the same two leading digits: 3550308 / 100000 = 35.
    // The seven-digit range of --city keeps that quotient at two digits. min() gives one row even
    // when nothing matches, and its null reads as an empty text.
    const QString uf = banco
                           .escalar("SELECT min(uf) FROM cidades WHERE ibge / $1 = $2",
                                    {codigosPorEstado, cidade.codigo / codigosPorEstado})
                           .texto();
    if (uf.isEmpty())
        throw ErroDeUso("--city não é o código de uma cidade no IBGE.");
    if (cidade.nome.isEmpty())
        throw ErroDeUso("Falta --city-name: a cidade ainda não está cadastrada.");
    banco.insere("cidades", {{"codigo", cidade.codigo}, {"ibge", cidade.codigo}, {"nome", cidade.nome}, {"uf", uf}});
    return uf;
}

void adotaAliquotasInterestaduais(Banco& banco, const QString& ufDeOrigem)
{
    // Only rows of other states change; the row of the store's own state keeps its rate.
    banco.ExecutaSQL("UPDATE aliquota SET interuf = i.aliquota FROM sys_icmsinteruf i "
                     "WHERE i.uforigem = $1 AND i.ufdestino = estado AND estado <> $1",
                     {ufDeOrigem});
}

/// Those that every other store has and that are not over. A promotion has a row for each store.
void adotaPromocoes(Banco& banco, int filial)
{
    // With stores 1 and 2 in place and 3 new, a promotion with rows for both counts 2 = 2 and is
    // copied; one that only store 1 has counts 1 and is not. The new store is already in
    // `filiais`, so the subquery leaves it out. For a first store the count there is 0, which no
    // group can equal.
    banco.ExecutaSQL(
        "INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2, flag_promo, coduser, dtlancto) "
        "SELECT codprod, $1::integer, promocv, data1, data2, flag_promo, coduser, max(dtlancto) FROM ipromoc "
        "WHERE codfil > 0 AND data2 >= $2 GROUP BY codprod, promocv, data1, data2, flag_promo, coduser "
        "HAVING count(DISTINCT codfil) = (SELECT count(*) FROM filiais WHERE codigo <> $1)",
        {filial, Agora()});
}

void cadastraFilial(Banco& banco, const tMdlFilial& filial)
{
    if (CarregaFilial(banco, filial.codigo))
        throw Erro(QString("A loja %1 já existe. Para entrar nela, informe só --store %1.").arg(filial.codigo));
    const QString uf = garanteCidade(banco, filial.cidade);
    // The check depends on the state, which is why the city has to be settled first.
    if (!fisco_ValidaInscEstadual(filial.inscEst, uf))
        throw ErroDeUso("--ie não é uma inscrição estadual válida de " + uf + ".");
    // Only the first store sets these rates, so a later one in another state does not overwrite
    // them. It must be asked before the insert below, after which the table is never empty.
    if (!banco.linha("SELECT 1 FROM filiais"))
        adotaAliquotasInterestaduais(banco, uf);
    banco.insere("filiais",
                 {
                     {"codigo", filial.codigo},
                     {"nome", filial.nome},
                     {"fantasia", filial.fantasia},
                     {"cnpj", filial.cnpj},
                     {"inscest", filial.inscEst},
                     {"enquadfisco", filial.enquadFisco},
                     {"endereco", filial.endereco},
                     {"numero", filial.numero},
                     {"bairro", filial.bairro},
                     {"cidade", filial.cidade.codigo},
                     {"cep", filial.cep},
                     {"fone", filial.fone},
                 });
    // An insert with an explicit code does not move a PostgreSQL sequence, so it is adjusted
    // afterwards. The same holds for the first user.
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('filiais')");
    adotaPromocoes(banco, filial.codigo);
}

void cadastraPrimeiroUsuario(Banco& banco, const QString& nome)
{
    const QString senha = PedeSenha(QString("Senha do usuário %1, %2").arg(usuarioMestre).arg(nome));
    GravaUsuario(banco, NovoUsuario(usuarioMestre, nome, senha, true));
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('usuario')");
}

/// That folder's settings replace this till's at each start, and with them its store.
void recusaPastaDeOutraLoja(int codigo)
{
    // 0 or less means that the folder names no store, and any code passes. If it names store 2,
    // "--store 2" goes on and "--store 3" is refused.
    const int daPasta = LojaDaPastaCompartilhada();
    if (daPasta > 0 && daPasta != codigo) {
        throw Erro(
            QString("A pasta compartilhada %1 é da loja %2. A loja %3 precisa de uma só dela: corrija PathOnLine em "
                    "config.ini.")
                .arg(PegaPathOnLine())
                .arg(daPasta)
                .arg(codigo));
    }
}

bool temLoja(Banco& banco)
{
    // The order matters: the second query would fail on a new database that has no such table, and
    // in PostgreSQL a failed statement spoils the whole transaction.
    return banco.linha("SELECT 1 FROM pg_tables WHERE schemaname = 'public' AND tablename = 'filiais'")
        && banco.linha("SELECT 1 FROM filiais");
}

QString avisoAsOutrasMaquinas()
{
    return "as outras máquinas só voltam a abrir com esta versão (" + VersaoPrograma() + ").";
}

/// Whoever only adds a machine does not expect to stop the others.
void recusaAtualizarALoja(Banco& banco)
{
    // A newer database is refused here with its own error, since --upgrade, which the message
    // below suggests, could not help there.
    RecusaBancoMaisNovo(banco);
    throw Erro(
        "O banco da loja não é da versão deste programa, e nada foi mudado. Copie os dois programas de outro caixa. "
        "Para atualizar a loja toda, ou se ela já não tem outro caixa, acrescente --upgrade: "
        + avisoAsOutrasMaquinas());
}

void init(const Argumentos& argumentos)
{
    const int codigo = argumentos.inteiro("store", 1, 999);
    recusaPastaDeOutraLoja(codigo);
    const auto novaFilial = filialDescrita(argumentos, codigo);
    const EnderecoBanco endereco = EnderecoPedido(argumentos);

    Banco& banco = AbreOuCriaBanco(endereco);
    Transacao transacao(banco);
    // Noted before the update, after which the database would always look current and `haviaLoja`
    // would be lost.
    const bool atualiza = VerificaEsquema(banco) != EstadoDoBanco::Atual;
    const bool haviaLoja = atualiza && temLoja(banco);
    // With an outdated database that has a store, a folder already installed may update it without
    // --upgrade. A new folder, or one that describes a new store, needs the option. A database
    // without stores has no other machines to stop, so it is updated at once.
    if (haviaLoja && !argumentos.tem("upgrade") && (novaFilial || tConfig::IdEstabelecimento() <= 0))
        recusaAtualizarALoja(banco);
    if (atualiza)
        AtualizaBancoDados(banco);
    if (novaFilial)
        cadastraFilial(banco, *novaFilial);
    // Read back from the database whether the store was just added or was already there, so the
    // rest needs no distinction. It also catches "--store 5" when no store 5 exists and none was
    // described.
    const auto filial = CarregaFilial(banco, codigo);
    if (!filial)
        throw ErroDeUso(QString("Ainda não há a loja %1: descreva-a (veja \"pdv-admin init --help\").").arg(codigo));
    const bool semUsuarios = !banco.linha("SELECT 1 FROM usuario");
    // --user has a default, so exigido refuses only a name given blank.
    if (semUsuarios)
        cadastraPrimeiroUsuario(banco, argumentos.exigido("user"));
    // Before the commit: a config.ini that can't be written must leave no store behind.
    ConfiguraInstalacao(endereco, codigo);
    // From here on the store stands. The settings below are written only where they are empty, so
    // running `init` again keeps what the shop has chosen.
    transacao.confirma();

    // So that a scan never waits for the server, unless the shop has chosen otherwise.
    if (LerConfig("EcfUsoOffLine").isEmpty())
        GravaConfig("EcfUsoOffLine", "TRUE");
    // What is proposed for a new customer. Without a city he could get no NF-e.
    if (LerConfig("CADCIDADE").isEmpty())
        GravaConfig("CADCIDADE", QString::number(filial->cidade.codigo));
    GaranteChaveEAD();
    Escreve(QString("Pronto: loja %1, %2, no banco %3.").arg(QString::number(codigo), filial->nome, endereco.nome));
    if (haviaLoja)
        Escreve("O banco foi atualizado: " + avisoAsOutrasMaquinas());
    if (semUsuarios)
        Escreve(QString("Entre como usuário %1.").arg(usuarioMestre));
}

} // namespace

Comando ComandoInit()
{
    // The default of --store follows this folder: 0, not installed yet, becomes "1", while a till
    // of store 4 gets "4". So a plain "init" on an installed till updates it without changing its
    // store.
    const QList<QCommandLineOption> proprias = {
        {"store", "A loja deste caixa; se não for dita, a que ele já tem, ou a 1.", "código",
         QString::number(std::max(1, tConfig::IdEstabelecimento()))},
        {"upgrade",
         "Atualiza o banco da loja também a partir de uma pasta nova: as outras máquinas precisam então desta versão."},
        {"user", "O nome do primeiro usuário; ADMINISTRADOR, se não for dito.", "nome", "ADMINISTRADOR"},
    };
    return {.nome = "init",
            .resumo = "Cria ou atualiza o banco, a loja e o primeiro usuário, e instala este caixa.",
            .opcoes = OpcoesDeConexao() + proprias + opcoesDaFilial(),
            .executa = init};
}
