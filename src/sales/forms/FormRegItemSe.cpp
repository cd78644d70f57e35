/*
 * Provides the registration forms of the items served and of their types. Two settings shape the
 * first form when it is built: ServCtrl() equal to 1 makes it one of vehicles, another value one
 * of animals, and OsVincularModeloCadastro() replaces the free manufacturer or breed with a type
 * picked from a table. TFormReg does the general work and calls the overridden methods, which fill
 * in defaults, check the fields and adjust the record.
 */
#include "sales/forms/FormRegItemSe.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Documentos.h"
#include "core/Sessao.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "sales/Buscas.h"
#include "sales/ItemSe.h"
#include "sales/TelasDeVendas.h"

// The base class is constructed before m_veiculos exists, so the title has to read
// tConfig::ServCtrl() for itself.
TFormRegItemSe::TFormRegItemSe(int codigo)
    : TFormReg(tConfig::ServCtrl() == 1 ? "Automóveis" : "Animais", TabelaDeItensSe(), codigo)
    , m_veiculos(tConfig::ServCtrl() == 1)
    , m_comTipo(tConfig::OsVincularModeloCadastro())
{
    monta({
        EmLinha(
            {{"Código:", edtCodigo, 9}, {m_veiculos ? "Modelo:" : "Nome:", edtModelo}, {"Cadastro:", edtCadastro, 12}}),
        EmLinha({{m_veiculos ? "Fabricante:" : "Raça:", edtFabricante},
                 {"Tipo:", edtCodItemSeTipo},
                 {"Descrição:", edtCodItemSeTipo_Nome},
                 {"Cor:", edtCor, 18}}),
        EmLinha({{"Ano:", edtAno, 6},
                 {"Placa:", edtPlaca},
                 {"Chassi:", edtChassi},
                 {"Nascimento:", edtNascimento},
                 {"Sexo:", edtSexo, 10},
                 {" ", lblIdade}}),
        EmLinha({{"Cliente:", edtPessoa}, {"Nome:", edtPessoa_Nome}, {"Telefone:", edtFone1, 16}}),
        EmLinha({{"Filial:", edtCodFil}, {"Nome:", edtCodFil_Nome}}),
        {"Observação:", edtObs},
    });
    // One layout serves both kinds: each field is placed above, and those of the other kind are
    // hidden here.
    AcessarVisible({edtAno, edtPlaca, edtChassi}, m_veiculos);
    AcessarVisible({edtNascimento, edtSexo, lblIdade}, !m_veiculos);
    AcessarVisible({edtCodItemSeTipo, edtCodItemSeTipo_Nome}, m_comTipo);
    edtFabricante->setVisible(!m_comTipo);

    ligaBusca(Dados::tPessoa, {{"codigo", edtPessoa}, {"nome", edtPessoa_Nome}, {"fone1", edtFone1}},
              {.cadastro = TFormRegCliente::CheckForm()});
    ligaBusca(Dados::tFiliais, {{"codigo", edtCodFil}, {"fantasia", edtCodFil_Nome}});
    ligaBusca(Dados::tItemSeTipo, {{"codigo", edtCodItemSeTipo}, {"nome", edtCodItemSeTipo_Nome}},
              {.cadastro = [] { return AbreTela(TelaCadastroItemSeTipo{-1}); }});
    aoSair(edtNascimento, [this] { exibeIdade(); });
}

// Proposes the current branch. The name is set along with the code, and the age label is refreshed
// because it is calculated from the date.
void TFormRegItemSe::ProcIns()
{
    edtCodFil->SetInteiro(CodFilialAtual());
    edtCodFil_Nome->setText(PegaFilialAtual().fantasia);
    exibeIdade();
}

// These checks apply only when items are linked to a type; without that setting the method returns
// before them, and even a vehicle's plate may stay blank.
void TFormRegItemSe::ProcAoIniciarF7()
{
    if (!m_comTipo)
        return;
    for (TEditCodigo* codigo : {edtCodItemSeTipo, edtPessoa, edtCodFil})
        codigo->SetInteiro(codigo->inteiro()); // 0 is no code either.
    VerificaEdits({{edtCodItemSeTipo, "Codigo Modelo"}, edtPessoa, edtCodFil});
    if (m_veiculos && edtPlaca->texto().isEmpty())
        recusa(edtPlaca, "A placa é obrigatória!");
}

// A vehicle linked to a type takes the type's name as its modelo, in place of what edtModelo
// holds. An animal keeps its own name there.
void TFormRegItemSe::ProcBeforePost()
{
    if (m_comTipo && m_veiculos)
        ficha().define("modelo", edtCodItemSeTipo_Nome->text());
}

void TFormRegItemSe::ProcAfterDelete(int codigo)
{
    ExigeItemSeSemDocumentos(BancoCentral(), codigo);
}

// A date that is not valid counts as age 0, and age 0 leaves the label blank.
void TFormRegItemSe::exibeIdade()
{
    const int idade = edtNascimento->Data().isValid() ? CalculaIdade(edtNascimento->Data()) : 0;
    lblIdade->setText(idade > 0 ? "Idade: " + QString::number(idade) : QString());
}

// The controls are created in place, without members, because no other method of this class uses
// them.
TFormRegItemSeTipo::TFormRegItemSeTipo(int codigo)
    : TFormReg("Cadastro de Tipo de Serviço", Dados::tItemSeTipo, codigo)
{
    monta({EmLinha({{"Código:", cria<TVisor>("edtCodigo", Qt::AlignRight), 9},
                    {"Nome:", cria<TAlignEdit>("edtNome", {.maiusculas = true})},
                    {"Tamanho:", cria<TCombo>("edtTamanho", {"Pequeno", "Médio", "Grande"}), 12},
                    {"Cadastro:", cria<TVisor>("edtDtCadastro"), 18}})});
}

void TFormRegItemSeTipo::ProcAfterDelete(int codigo)
{
    ExigeTipoSemItensSe(BancoCentral(), codigo);
}
