/*
 * Holds the record layouts of the two kinds of SPED file as compact text and parses them into one
 * lookup table per kind. Each table joins the records common to both kinds with those of its own,
 * keyed by record type. The reader takes the position of a field from its place in the list, the
 * nesting from the parent and the checks from the marks. Field names are therefore a contract with
 * the reader, which asks for the same name, such as "valor" or "base", across many types.
 */
#include "fiscal_files/support/LeiauteSped.h"

namespace {

// Each entry is the types that share a layout, their parent after "<", and the fields.

const QString c100 =
    "oper* emitente* part* modelo* sit serie* numero* chave emissao entrada total$ pagto desconto$ "
    "abatimento$ mercadoria$ indfrete frete$ seguro$ outros$ base$ icms$ basest$ st$ ipi$ pis$ cofins$ "
    "pisst$ cofinsst$";
// The last fields name the tax in a suffix, as "cstpis" and "cstcofins", because one line carries
// both. The reader builds these names from "cst", "base" and the like plus "pis" or "cofins", so
// they must keep that form.
const QString c170 =
    "seq* item complemento quant$ un valor$ desconto$ mov cst cfop natureza base$ aliq$ icms$ basest$ "
    "aliqst$ st$ apuracao cstipi enq baseipi$ aliqipi$ ipi$ cstpis basepis$ aliqpis$ qpis$ aqpis$ pis$ "
    "cstcofins basecofins$ aliqcofins$ qcofins$ aqcofins$ cofins$ conta";
// Only what both kinds of file share is here; the ICMS/IPI entry appends the fields that it alone
// has, which works because they come last.
const QString d100 = "oper emitente part* modelo* sit serie* sub numero* chave emissao entrada tipocte chaveref total$ "
                     "desconto$ indfrete servico$ base$ icms$ naotributado$ info conta";
const QString d500 = "oper emitente part* modelo* sit serie* sub numero* emissao entrada total$ desconto$ servico$ "
                     "naotributado$ terceiros$ despesas$ base$ icms$ info pis$ cofins$";
const QString r0150 = "codigo* nome pais cnpj cpf ie municipio suframa endereco numero complemento bairro";
const QString r0200 = "codigo* nome barras anterior un tipo ncm exipi genero servico aliq$";
// The blank at the end matters: other fields are appended straight after it, and without it
// "icms$" and "basest$" would become one field. CST, CFOP and rate form the key, so a parent can
// have only one such record for each combination.
const QString analitico = "cst* cfop* aliq$* valor$ base$ icms$ ";

// Entries without "<" have no parent and stand at the top level. C405 can be shared although C400
// hangs from C001 in one kind of file and from C010 in the other, since an entry names only its
// direct parent.
const QStringList comuns = {
    "0001,A001,B001,C001,D001,E001,F001,G001,H001,I001,K001,M001,1001,9001 mov",
    "0990,A990,B990,C990,D990,E990,F990,G990,H990,I990,K990,M990,1990,9990,9999 linhas",
    "9900<9001 tipo* linhas",
    "0100<0001 nome cpf crc cnpj cep endereco numero complemento bairro fone fax email municipio",
    "C405<C400 data* cro* crz* coo gt$ bruta$",
};

// Fields marked with a month must stay in their published place, since the reader drops those that
// are too new for the file and matches the rest by position.
const QStringList icms = {
    "0000 versao finalidade inicio fim nome cnpj cpf uf ie municipio im suframa perfil atividade",
    "0005<0001 fantasia cep endereco numero complemento bairro fone fax email",
    "0150<0001 " + r0150,
    "0190<0001 codigo* nome",
    "0200<0001 " + r0200 + " cest@201701",
    "C100<C001 " + c100,
    "C170<C100 " + c170 + " abatimento$@201901",
    "C190<C100 " + analitico + "basest$ st$ reducao$ ipi$ obs",
    "C350<C001 serie* sub numero* emissao cpfcnpj mercadoria$ total$ desconto$ pis$ cofins$ conta",
    "C370<C350 seq* item quant$ un valor$ desconto$",
    "C390<C350 " + analitico + "reducao$ obs",
    "C400<C001 modelo marca* serial* caixa",
    "C420<C405 codigo* valor$ indice* descricao",
    "C460<C405 modelo sit coo* emissao total$ pis$ cofins$ cpfcnpj nome",
    "C470<C460 item quant$ cancelada$ un valor$ cst cfop aliq$ pis$ cofins$",
    "C490<C405 " + analitico + "obs",
    "C500<C001 oper emitente part* modelo* sit serie* sub consumo numero* emissao entrada total$ desconto$ fornecido$ "
    "naotributado$ terceiros$ despesas$ base$ icms$ basest$ st$ info pis$ cofins$ ligacao tensao",
    "C590<C500 " + analitico + "basest$ st$ reducao$ obs",
    "D100<D001 " + d100 + " origem@201801 destino@201801",
    "D190<D100 " + analitico + "reducao$ obs",
    "D500<D001 " + d500 + " conta assinante",
    "D590<D500 " + analitico + "baseuf$ icmsuf$ reducao$ obs",
    "E100<E001 inicio fim",
    "E110<E100 debitos$ ajdebitos$ totajdebitos$ estornocred$ creditos$ ajcreditos$ totajcreditos$ estornodeb$ "
    "anterior$ saldo$ deducoes$ recolher$ transportar$ especial$",
    "E111<E110 codigo* descricao valor$",
    "E116<E110 codigo valor$ vencimento receita processo origem descricao texto mes@201101",
    "H005<H001 data total$ motivo@201207",
    "H010<H005 item* un quant$ unitario$ valor$ posse part texto conta valorir$@201501",
    "K100<K001 inicio fim",
    "K200<K100 data item* quant$ posse part",
    "1010<1001 exp ccrf comb usina va ee cartao form aer giaf1@201901 giaf3@201901 giaf4@201901",
    "1600<1001 part* credito$ debito$",
};

// Here 0000 has two more fields before the start date than in the ICMS/IPI layout, and the reader
// tells the two kinds of file apart by that. Twins such as M105 and M505 need an entry each,
// despite equal fields, because their parents differ.
const QStringList contribuicoes = {
    "0000 versao finalidade especial recibo inicio fim nome cnpj uf municipio suframa natureza atividade",
    "0110<0001 incidencia metodo tipo regime@201207",
    "0140<0001 codigo* nome cnpj uf ie municipio im suframa",
    "0150<0140 " + r0150,
    "0190<0140 codigo* nome",
    "0200<0140 " + r0200,
    "0500<0001 data* natureza tipo nivel codigo* nome referencial cnpj",
    "C010<C001 cnpj* escrituracao",
    "C100<C010 " + c100,
    "C170<C100 " + c170,
    "C175<C100 cfop* valor$ desconto$ cstpis* basepis$ aliqpis$* qpis$ aqpis$ pis$ cstcofins basecofins$ aliqcofins$ "
    "qcofins$ aqcofins$ cofins$ conta info",
    "C380<C010 modelo inicio fim primeiro ultimo total$ cancelado$",
    "C381,C385<C380 cst* item* valor$ base$ aliq$* q$ aq$ imposto$ conta",
    "C400<C010 modelo marca* serial* caixa",
    "C481,C485<C405 cst* valor$ base$ aliq$* q$ aq$ imposto$ item* conta",
    "C500<C010 part* modelo* sit serie* sub numero* emissao entrada total$ icms$ info pis$ cofins$",
    "C501,C505<C500 cst* valor$ natureza base$ aliq$* imposto$ conta",
    "D010<D001 cnpj*",
    "D100<D010 " + d100,
    "D101,D105<D100 frete valor$ cst natureza base$ aliq$ imposto$ conta",
    "D500<D010 " + d500,
    "F010<F001 cnpj*",
    "F100<F010 oper part item data valor$ cstpis basepis$ aliqpis$ pis$ cstcofins basecofins$ aliqcofins$ cofins$ "
    "natureza origem conta centro descricao",
    "F700<F010 origem natureza pis$ cofins$ base$ cnpj* info",
    "M100,M500<M001 codigo* origem base$ aliq$* q$ aq$ credito$ acrescimo$ reducao$ diferido$ disponivel$ parcial "
    "descontado$ saldo$",
    "M105<M100 natureza* cst* total$ cumulativa$ naocumulativa$ base$ qtotal$ q$ descricao",
    "M505<M500 natureza* cst* total$ cumulativa$ naocumulativa$ base$ qtotal$ q$ descricao",
    "M200,M600<M001 nc$ creditos$ anteriores$ ncdevida$ ncretida$ ncdeducoes$ ncrecolher$ cum$ cumretida$ "
    "cumdeducoes$ cumrecolher$ recolher$",
    "M205<M200 campo* receita valor$",
    "M605<M600 campo* receita valor$",
    "M210<M200 codigo* receita$ base$ mais$@201901 menos$@201901 ajustada$@201901 aliq$* q$ aq$ apurada$ acrescimo$ "
    "reducao$ diferida$ anterior$ imposto$",
    "M610<M600 codigo* receita$ base$ mais$@201901 menos$@201901 ajustada$@201901 aliq$* q$ aq$ apurada$ acrescimo$ "
    "reducao$ diferida$ anterior$ imposto$",
    "M400,M800<M001 cst* valor$ conta descricao",
    "M410<M400 natureza* valor$ conta descricao",
    "M810<M800 natureza* valor$ conta descricao",
    "1100,1500<1001 mes* origem sucedida codigo* apurado$ extemporaneo$ total$ descant$ ressant$ compant$ disponivel$ "
    "descontado$ ressarcido$ compensado$ transferido$ outros$ saldo$",
};

// Turns "C381,C385<C380 cst* item* ..." into two entries, C381 and C385, both with parent C380 and
// the same field list. The split is on single blanks, so a doubled blank would add a nameless
// field and shift those after it. A type listed twice keeps its last entry.
QHash<QString, RegistroDoLeiaute> monta(const QStringList& entradas)
{
    QHash<QString, RegistroDoLeiaute> leiaute;
    for (const QString& entrada : entradas) {
        QStringList campos = entrada.split(u' ');
        // Taking the head out leaves only the fields in the list.
        const QString cabeca = campos.takeFirst();
        // Without a "<" the second section is empty, which is how a record with no parent is
        // marked.
        for (const QString& tipo : cabeca.section(u'<', 0, 0).split(u','))
            leiaute[tipo] = {.pai = cabeca.section(u'<', 1), .campos = campos};
    }
    return leiaute;
}

} // namespace

// A type that is in neither list has no entry, and a lookup by value then gives an empty field
// list, by which the reader knows an unknown record.
const QHash<QString, RegistroDoLeiaute>& LeiauteSped(bool deContribuicoes)
{
    // Both tables are built on the first call and live until the program ends, so callers may keep
    // the reference.
    static const auto leiauteDeIcms = monta(comuns + icms), leiauteDeContribuicoes = monta(comuns + contribuicoes);
    return deContribuicoes ? leiauteDeContribuicoes : leiauteDeIcms;
}
