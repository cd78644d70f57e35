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

QList<QCommandLineOption> opcoesDaFilial()
{
    return {
        {"name", "A new store's company name.", "text"},
        {"trade-name", "Its trade name (optional).", "text"},
        {"cnpj", "Its CNPJ.", "number"},
        {"ie", "Its state registration.", "number"},
        {"regime", "1 Simples Nacional, 2 Simples over the sub-limit, 3 normal.", "1|2|3"},
        {"street", "Its street.", "text"},
        {"number", "Its street number (optional).", "number"},
        {"district", "Its district.", "text"},
        {"city", "Its city's IBGE code.", "code"},
        {"city-name", "That city's name, unless it is a state capital.", "text"},
        {"cep", "Its CEP.", "number"},
        {"phone", "Its phone (optional).", "number"},
    };
}

/// The store that the options describe; none when they say nothing of one.
std::optional<tMdlFilial> filialDescrita(const Argumentos& argumentos, int codigo)
{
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
        throw ErroDeUso("--cnpj is not a valid CNPJ.");
    if (soNumero(filial.cep).size() != 8)
        throw ErroDeUso("--cep must have 8 digits.");
    return filial;
}

/// Registers the city when it is new, and answers its state.
QString garanteCidade(Banco& banco, const tMdlCidade& cidade)
{
    if (const auto conhecida = CarregaCidade(banco, cidade.codigo))
        return conhecida->uf;
    const QString uf = banco
                           .escalar("SELECT min(uf) FROM cidades WHERE ibge / $1 = $2",
                                    {codigosPorEstado, cidade.codigo / codigosPorEstado})
                           .texto();
    if (uf.isEmpty())
        throw ErroDeUso("--city is not the IBGE code of a Brazilian city.");
    if (cidade.nome.isEmpty())
        throw ErroDeUso("--city-name is required for a city that is not registered yet.");
    banco.insere("cidades", {{"codigo", cidade.codigo}, {"ibge", cidade.codigo}, {"nome", cidade.nome}, {"uf", uf}});
    return uf;
}

void adotaAliquotasInterestaduais(Banco& banco, const QString& ufDeOrigem)
{
    banco.ExecutaSQL("UPDATE aliquota SET interuf = i.aliquota FROM sys_icmsinteruf i "
                     "WHERE i.uforigem = $1 AND i.ufdestino = estado AND estado <> $1",
                     {ufDeOrigem});
}

/// Those that every other store has and that are not over. A promotion has a row for each store.
void adotaPromocoes(Banco& banco, int filial)
{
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
        throw Erro(QString("Store %1 exists already. Give only --store %1 of its data to join it.").arg(filial.codigo));
    const QString uf = garanteCidade(banco, filial.cidade);
    if (!fisco_ValidaInscEstadual(filial.inscEst, uf))
        throw ErroDeUso("--ie is not a valid state registration of " + uf + ".");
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
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('filiais')");
    adotaPromocoes(banco, filial.codigo);
}

void cadastraPrimeiroUsuario(Banco& banco, const QString& nome)
{
    const QString senha = PedeSenha(QString("Password of user %1, %2").arg(usuarioMestre).arg(nome));
    GravaUsuario(banco, NovoUsuario(usuarioMestre, nome, senha, true));
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('usuario')");
}

/// That folder's settings replace this till's at each start, and with them its store.
void recusaPastaDeOutraLoja(int codigo)
{
    const int daPasta = LojaDaPastaCompartilhada();
    if (daPasta > 0 && daPasta != codigo) {
        throw Erro(
            QString("The shared folder %1 belongs to store %2. Store %3 needs one of its own: correct PathOnLine "
                    "in config.ini.")
                .arg(PegaPathOnLine())
                .arg(daPasta)
                .arg(codigo));
    }
}

bool temLoja(Banco& banco)
{
    return banco.linha("SELECT 1 FROM pg_tables WHERE schemaname = 'public' AND tablename = 'filiais'")
        && banco.linha("SELECT 1 FROM filiais");
}

QString avisoAsOutrasMaquinas()
{
    return "the other machines won't open again before they have this version (" + VersaoPrograma() + ").";
}

/// Whoever only adds a machine does not expect to stop the others.
void recusaAtualizarALoja(Banco& banco)
{
    RecusaBancoMaisNovo(banco);
    throw Erro("The shop's database is not of this program's version, and nothing was changed. Copy both programs from "
               "another till. To upgrade the whole shop, or if it has no other till left, add --upgrade: "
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
    const bool atualiza = VerificaEsquema(banco) != EstadoDoBanco::Atual;
    const bool haviaLoja = atualiza && temLoja(banco);
    if (haviaLoja && !argumentos.tem("upgrade") && (novaFilial || tConfig::IdEstabelecimento() <= 0))
        recusaAtualizarALoja(banco);
    if (atualiza)
        AtualizaBancoDados(banco);
    if (novaFilial)
        cadastraFilial(banco, *novaFilial);
    const auto filial = CarregaFilial(banco, codigo);
    if (!filial)
        throw ErroDeUso(QString("There is no store %1 yet: describe it (see \"pdv-admin init --help\").").arg(codigo));
    const bool semUsuarios = !banco.linha("SELECT 1 FROM usuario");
    if (semUsuarios)
        cadastraPrimeiroUsuario(banco, argumentos.exigido("user"));
    // Before the commit: a config.ini that can't be written must leave no store behind.
    ConfiguraInstalacao(endereco, codigo);
    transacao.confirma();

    // So that a scan never waits for the server, unless the shop has chosen otherwise.
    if (LerConfig("EcfUsoOffLine").isEmpty())
        GravaConfig("EcfUsoOffLine", "TRUE");
    // What is proposed for a new customer. Without a city he could get no NF-e.
    if (LerConfig("CADCIDADE").isEmpty())
        GravaConfig("CADCIDADE", QString::number(filial->cidade.codigo));
    GaranteChaveEAD();
    Escreve(QString("Ready: store %1, %2, in database %3.").arg(QString::number(codigo), filial->nome, endereco.nome));
    if (haviaLoja)
        Escreve("The database was upgraded: " + avisoAsOutrasMaquinas());
    if (semUsuarios)
        Escreve(QString("Log in as user %1.").arg(usuarioMestre));
}

} // namespace

Comando ComandoInit()
{
    const QList<QCommandLineOption> proprias = {
        {"store", "This till's store; by default the one set up already, else 1.", "code",
         QString::number(std::max(1, tConfig::IdEstabelecimento()))},
        {"upgrade", "Upgrades the shop's database, also from a new folder: its other machines then need this version."},
        {"user", "The first user's name; ADMINISTRADOR by default.", "name", "ADMINISTRADOR"},
    };
    return {.nome = "init",
            .resumo = "Creates or upgrades the database, its store and first user; sets this till up.",
            .opcoes = OpcoesDeConexao() + proprias + opcoesDaFilial(),
            .executa = init};
}
