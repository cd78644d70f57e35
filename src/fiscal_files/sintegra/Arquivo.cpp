/*
 * Builds the fixed-width lines and keeps what the record writers share. A RegistroSintegra grows
 * from left to right, so the order of the chained calls is the order of the fields; escreve then
 * stores the finished line and counts it. While the records are written, incItem gathers the
 * products and wProSoft the parties. Record 75 is made from the gathered products, so it has to
 * come after the records that call incItem.
 */
#include "fiscal_files/sintegra/Arquivo.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Texto.h"

RegistroSintegra::RegistroSintegra(const QString& tipo)
    : m_tipo(tipo)
    , m_linha(tipo)
{
}

RegistroSintegra& RegistroSintegra::texto(int largura, const QString& valor)
{
    // Through the file's encoding first, so that the width counts its characters.
    QString limpo = De1252(Para1252(valor));
    // A line break or tab inside a name would split or shift the line. Blanks take their place
    // before the trimming, so those at the ends disappear.
    std::ranges::replace_if(
        limpo, [](QChar letra) { return letra.category() == QChar::Other_Control; }, u' ');
    m_linha += rStr(largura, limpo.trimmed());
    return *this;
}

RegistroSintegra& RegistroSintegra::numero(int largura, qint64 valor)
{
    const QString digitos = ComZeros(largura, valor);
    // ComZeros fills up to the width, so a longer result means that the number does not fit: 1234
    // in a field of 3 ends the run instead of losing a digit.
    if (valor < 0 || digitos.size() > largura) {
        throw Erro(QString("Valor negativo ou maior que o campo no registro %1: %2.\n%3")
                       .arg(m_tipo, QString::number(valor), m_linha.simplified()));
    }
    m_linha += digitos;
    return *this;
}

RegistroSintegra& RegistroSintegra::fCpfCgc(const QString& cpfCgc)
{
    // Eighteen digits fit in a qint64 whatever they are. A CPF gets three zeros in front, and an
    // empty number becomes fourteen zeros.
    return numero(14, soNumero(cpfCgc).left(18).toLongLong());
}

RegistroSintegra& RegistroSintegra::fInscEst(const QString& inscricao)
{
    const QString aparada = inscricao.trimmed().toUpper();
    return texto(14, aparada.isEmpty() || aparada == "ISENTO" ? "ISENTO" : soNumero(aparada));
}

ArquivoSintegra::ArquivoSintegra(Banco& banco, const OpcoesSintegra& opcoes)
    : banco(banco)
    , opcoes(opcoes)
{
}

void ArquivoSintegra::escreve(const RegistroSintegra& registro)
{
    linhas << registro.linha();
    // Subtypes count together under their first two digits: 60M, 60A and 60I all add to 60.
    ++contadores[QStringView(registro.linha()).left(2).toInt()];
}

QString ArquivoSintegra::incItem(int produto)
{
    produtos << produto;
    return QString::number(produto);
}

void ArquivoSintegra::wProSoft(const Linha& pessoa)
{
    const auto texto = [&](const char* coluna) { return pessoa[coluna].texto(); };
    const auto digitosOu = [&](const char* coluna, const QString& padrao) {
        const QString digitos = soNumero(texto(coluna));
        return digitos.isEmpty() ? padrao : digitos;
    };
    const QString cpfCnpj = soNumero(texto("cpfcgc"));
    if (m_terceirosEscritos.contains(cpfCnpj))
        return;
    // Punctuation is removed before the comparison, so one number written in two ways gives one
    // line. The first row seen supplies the data.
    m_terceirosEscritos << cpfCnpj;

    RegistroSintegra terceiro("TRC");
    // The one-digit field is 1 for a CPF, which has 11 digits, and 0 otherwise.
    terceiro.brancos(7).numero(1, cpfCnpj.size() == 11).texto(14, cpfCnpj).texto(60, texto("nome")).brancos(30);
    terceiro.texto(60, texto("endereco")).texto(10, digitosOu("nendereco", "1")).texto(20, texto("complem"));
    terceiro.texto(9, rStr(8, soNumero(texto("cep")), u'0').insert(5, u'-'));
    terceiro.texto(30, texto("bairro").toUpper()).texto(30, texto("cidade").toUpper()).texto(2, texto("uf"));
    terceiro.fData(opcoes.inicio).brancos(5).texto(10, soNumero(texto("fone1")).right(10));
    terceiro.brancos(5).texto(10, soNumero(texto("fax")).right(10));
    terceiro.texto(50, texto("email").toLower()).texto(60, texto("url").toLower());
    terceiro.texto(20, digitosOu("inscestrg", "ISENTO")).brancos(64);
    // The first two digits of the IBGE code are the state's, so 3550308 is written as 50308.
    terceiro.texto(4, "1058").texto(5, texto("ibge").mid(2)).brancos(106).texto(1, "S");
    terceiros << terceiro.linha();
}

void ArquivoSintegra::percorre(const Sql& consulta, const std::function<void(const Linha&)>& escritor)
{
    constexpr int linhasPorAviso = 5000;
    const Resultado resultado = banco.AbreSQL(consulta);
    for (int i = 0; i < resultado.tamanho(); ++i) {
        // The status changes at every 5000th row, so short queries leave it alone. At row 5000 of
        // 10000 it shows 49, with andamento as the caller last set it.
        if (i % linhasPorAviso == linhasPorAviso - 1)
            MsgStatus(andamento, int(100LL * i / resultado.tamanho()));
        escritor(resultado[i]);
    }
}

Parametros ArquivoSintegra::lojaEPeriodo(Parametros outros) const
{
    // The three common values go in front, so the caller's own begin at `$4`. The limit is the day
    // after the last and is compared with `<`: for a period ending on January 31, a sale at any
    // hour of that day is still included.
    outros.insert(outros.begin(), {CodFilialAtual(), opcoes.inicio, opcoes.fim.addDays(1)});
    return outros;
}

Currency OutrosDe(const Linha& linha)
{
    return std::max(linha["outros"].valor(), Currency());
}
