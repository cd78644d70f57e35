/*
 * Shows and edits one person at a time on top of TFormReg, overriding its hooks to add steps of
 * its own to editing and saving. Dependants and references go another way than the plain fields:
 * they are read when their tab is opened, changed only in two grids, and written by
 * ProcGravaFilhos. Between a change and the save, m_pendente makes the form count as altered. The
 * actions opened from the record, such as addresses, passwords and notes, take its code from
 * clienteSelecionado and do not wait for the record to be saved.
 */
#pragma once

#include "core/forms/FormReg.h"
#include "finance/Pessoa.h"
#include "finance/cliente/Dependentes.h"

/// The registry of customers, suppliers, carriers and everyone else the shop deals with.
class TFormRegCliente : public TFormReg {
public:
    /// A new record starts as that `TipoCadastro`.
    explicit TFormRegCliente(int codigo = 0, const QString& relacao = TipoCadastro::cliente);

    /// What a lookup of people runs for "F5 - Novo"; empty when the logged user may not register people.
    static std::function<int()> CheckForm(const QString& relacao = TipoCadastro::cliente);

private:
    /// Also takes "000.000.000-00", which stands for a number not known yet.
    class TEditDocumento : public TEditCPFCGC {
        void valida() override;
    };

    // Layout
    void montaPrincipal();
    void montaComercial();
    void ligaBuscas();
    void FormShow() override;
    void AtualizarFuncoes() override;
    void ajustaCampos();
    void ajustaCamposCpfCgc();
    void ajustaRelacionamento();
    void exibeDatas();

    // Editing and saving
    void cliDtSetAfterScroll() override;
    void mF3Click() override;
    void mF4Click() override;
    void ProcAfterDelete(int codigo) override;
    void ProcIns() override;
    void ProcBeforeEdit() override;
    void ProcSetValueFields() override;
    void ProcBeforePost() override;
    void ProcGravaFilhos() override;
    // Changes in the two grids of "Outros" are tracked by m_pendente alone, so it is joined here
    // to what the base class finds; without it, a record with only a new dependant would seem
    // unchanged.
    bool alterado() const override { return m_pendente || TFormReg::alterado(); }
    void travaCpfCgc(bool travado);
    void protegeSenhaDeCotacao();
    void confereObrigatorios();
    void confereEmbarque();
    void confereTrocaDeVendedor();
    /// The letter of the relationship chosen; empty for none.
    QString tpCad() const;

    // The tab "Outros"
    void montaOutros();
    // On the last field of a dependant or of a reference, moving on includes the row when its name
    // is filled in.
    void passaAoProximoCampo() override;
    // Does nothing when the lists are already loaded or no record is on the screen, so it can be
    // called at each visit to the tab.
    void carregaOutros();
    // Empties both grids and resets both flags, so the next visit to the tab reads the lists
    // again.
    void descartaOutros();
    void incluiDependente();
    void alternaDependente();
    void incluiReferencia();
    void apagaReferencia();
    void SetarPendencia();

    // What is opened from the record
    QLayout* montaAcoes();
    void mF2Click() override;
    // Aborts with the text in `recusa` when there is no record, so callers use the code returned
    // without testing it.
    int clienteSelecionado(const QString& recusa = "Registro não selecionado.") const;
    void buscaPorDependente();
    void menuDeConsultas();
    void menuDeSenha();
    void trocaSenha(int cliente);
    void mostraHistoricoDeSenhas(int cliente);
    void mostraItensDeServico();
    void editaObservacoes();

    // Used, like `numero`, by the member initialisers below, which run after the TFormReg base is
    // built. Fields that must keep small letters, such as edtEmail and edtSite, call `cria`
    // directly.
    TAlignEdit* texto(const QString& nome) { return cria<TAlignEdit>(nome, {.maiusculas = true}); }
    // Takes digits only, six at most, so 999999 is the largest value.
    TAlignEdit* numero(const QString& nome) { return cria<TAlignEdit>(nome, {.maximo = 6, .numerico = true}); }

    int m_vendedorAnterior = 0;
    // Set only after both lists were read, and cleared by descartaOutros. While it is true, the
    // grids may hold unsaved rows that a new reading would wipe out.
    bool m_outrosCarregados = false;
    bool m_pendente = false; ///< Dependants or references changed since the last save.

    QTabWidget* abas = cria<QTabWidget>("abas");
    // Compared with the current tab to know when to load the lists; null until montaOutros has
    // run.
    QWidget* abaOutros = nullptr;
    TRotulo* lblDatas = cria<TRotulo>("lblDatas");

    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TCombo* boxTpCad = cria<TCombo>("boxTpCad");
    TAlignEdit* edtNome = texto("edtNome");
    TAlignEdit* edtFantasia = texto("edtFantasia");
    TEditDocumento* edtCpfCgc = cria<TEditDocumento>("edtCpfCgc");
    TAlignEdit* edtInscEstRg = texto("edtInscEstRg");
    QCheckBox* edtNaoContribuinte = cria<QCheckBox>("edtNaoContribuinte", "Não Contribuinte");
    TAlignEdit* edtEndereco = texto("edtEndereco");
    TAlignEdit* edtNumero = numero("edtNumero");
    TAlignEdit* edtComplem = texto("edtComplem");
    TAlignEdit* edtBairro = texto("edtBairro");
    TEditCodigo* edtMunicipio = cria<TEditCodigo>("edtMunicipio");
    TVisor* lblCidade = cria<TVisor>("lblCidade");
    TVisor* lblUf = cria<TVisor>("lblUf");
    TEditMascara* edtCep = cria<TEditMascara>("edtCep", QString("99.999-999"));
    TAlignEdit* edtRefcia = texto("edtRefcia");
    TAlignEdit* edtFone1 = texto("edtFone1");
    TAlignEdit* edtFone2 = texto("edtFone2");
    TAlignEdit* edtFax = texto("edtFax");
    TAlignEdit* edtContato = texto("edtContato");
    TAlignEdit* edtEmail = cria<TAlignEdit>("edtEmail");
    TAlignEdit* edtSite = cria<TAlignEdit>("edtSite");
    TBotao* btnSite = nullptr;

    TCombo* edtSexo = cria<TCombo>("edtSexo", {"Masculino", "Feminino"});
    TEditDate* edtNascimento = cria<TEditDate>("edtNascimento");
    TAlignEdit* edtConjuge = texto("edtConjuge");
    TAlignEdit* edtPai = texto("edtPai");
    TAlignEdit* edtMae = texto("edtMae");
    TAlignEdit* edtEmprego = texto("edtEmprego");
    TAlignEdit* edtFonEmp = texto("edtFonEmp");
    TEditNum* edtRenda = cria<TEditNum>("edtRenda", {.decimais = 0});
    TEditNum* edtLimite = cria<TEditNum>("edtLimite", {.decimais = 0});
    TCombo* edtPosicao = cria<TCombo>("edtPosicao", {"Liberado", "Bloqueado"});
    TEditDate* edtSPC = cria<TEditDate>("edtSPC");
    TAlignEdit* edtDiasVnd = numero("edtDiasVnd");
    TEditCodigo* edtSegto = cria<TEditCodigo>("edtSegto");
    TVisor* lblSegto = cria<TVisor>("lblSegto");
    TEditCodigo* edtCodfilNf = cria<TEditCodigo>("edtCodfilNf");
    TVisor* lblFilialNf = cria<TVisor>("lblFilialNf");
    TEditCodigo* edtAt_Funario = cria<TEditCodigo>("edtAt_Funario");
    TVisor* lblFunario = cria<TVisor>("lblFunario");
    TEditCodigo* edtAt_Rota = cria<TEditCodigo>("edtAt_Rota");
    TVisor* lblRota = cria<TVisor>("lblRota");
    TAlignEdit* edtOrdEmbarque = numero("edtOrdEmbarque");
    TEditCodigo* edtAt_Banco = cria<TEditCodigo>("edtAt_Banco");
    TVisor* lblBanco = cria<TVisor>("lblBanco");
    TEditNum* edtMoraD = cria<TEditNum>("edtMoraD");
    TAlignEdit* edtSenhaCot = cria<TAlignEdit>("edtSenhaCot", {.senha = true});
    TAlignEdit* edtTrans_Placa = texto("edtTrans_Placa");
    TAlignEdit* edtTrans_UF = texto("edtTrans_UF");
    TAlignEdit* edtTrans_RNTC = texto("edtTrans_RNTC");

    TAlignEdit* edtDepNome = cria<TAlignEdit>("edtDepNome", {.maximo = 60, .maiusculas = true});
    TEditCPFCGC* edtDepCpf = cria<TEditCPFCGC>("edtDepCpf");
    // Rows live here until the record is saved; ProcGravaFilhos hands over the whole list.
    tGrade<Dependente>* gridDependentes = cria<tGrade<Dependente>>("gridDependentes");
    // The list of references finds a type's full name by how it starts, so no two options may
    // begin with the same letter.
    TCombo* boxRefTipo = cria<TCombo>("boxRefTipo", {"Pessoal", "Comercial", "Bancária"});
    TAlignEdit* edtRefNome = cria<TAlignEdit>("edtRefNome", {.maximo = 60, .maiusculas = true});
    TAlignEdit* edtRefFone = cria<TAlignEdit>("edtRefFone", {.maximo = 20});
    // A saved reference that was erased stays here, marked, until the save.
    tGrade<Referencia>* gridReferencias = cria<tGrade<Referencia>>("gridReferencias");
    // Filled by montaOutros with the four buttons that change the dependants and references.
    QWidgetList m_botoesDeOutros;

    const QString m_relacao;
    // Kept as members, like btnVeiculos, while the other action buttons are known only inside
    // montaAcoes.
    TBotao* btnDependentes = nullptr;
    TBotao* btnVeiculos = nullptr;
};
