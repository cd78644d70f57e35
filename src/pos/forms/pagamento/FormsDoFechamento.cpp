#include "pos/forms/pagamento/FormsDoFechamento.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/forms/FormConsulta.h"
#include "offline/forms/ConsultaDbf.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "pos/caixa/Recebimento.h"
#include "till_state/Modo.h"

#include <QRegularExpression>
#include <QScreen>
#include <QStyle>

using namespace std::chrono_literals;

namespace {

/// What the receipts can print.
const QRegularExpression foraDoComprovante(R"([^\p{L}0-9 \n%(),.-])");
/// The observation has dates, hours and "1/2 carga" too.
const QRegularExpression foraDaObservacao(R"([^\p{L}0-9 \n%(),.:/-])");

QString textoDoEncerramento(const Caixa& caixa)
{
    const bool semCupom = caixa.ecf.EcfDesligado;
    const int numero = semCupom ? caixa.venda.numero : caixa.venda.coo;
    return "Transação encerrada"
        + (numero > 0 ? QString(" (%1 %2)").arg(semCupom ? "nº" : "COO", ComZeros(4, numero)) : QString()) + '.';
}

} // namespace

TFormObsVnd::TFormObsVnd(Caixa& caixa)
    : TFormPadraoECF("Observação")
    , m_caixa(caixa)
{
    paf_DesativaMenuFiscal();
    edtMemo->setPlainText(caixa.venda.observacao);
    edtMemo->moveCursor(QTextCursor::End);
    monta({edtMemo});
    SetTamanho(640, 320);
}

void TFormObsVnd::btnF7Click()
{
    m_caixa.venda.observacao = edtMemo->toPlainText().trimmed();
    conclui();
}

TFormEntregaPorEcf::TFormEntregaPorEcf(Caixa& caixa)
    : TFormConfRelat2("Controle de Entrega",
                      "Tecle Esc se a venda não for para entrega. Carregamento: de onde a mercadoria sai.")
    , m_caixa(caixa)
{
    monta({
        EmLinha({{"Cliente:", edtResp, 7}, {"Nome:", edtNomeResp}}),
        EmLinha({{"Endereço:", edtEndereco}, {"Complemento:", edtComplemento, 34}}),
        EmLinha({{"Bairro:", edtBairro}, {"Telefone 1:", edtTel1, 18}, {"Telefone 2:", edtTel2, 18}}),
        {"Referência:", edtReferencia},
        {"Carregamento:", edtRefcia},
        {"Observação:", edtObs},
    });
    edtResp->SetInteiro(caixa.venda.cliente.codigo);
    aoSair(edtResp, [this] { buscaCliente(); });
    for (TAlignEdit* campo : {edtEndereco, edtBairro, edtReferencia, edtTel1, edtTel2, edtComplemento}) {
        aoSinal(campo, &QLineEdit::textEdited, [campo] {
            if (campo->text().contains(foraDoComprovante))
                campo->setText(campo->text().remove(foraDoComprovante));
        });
    }
    // The next customer's goods are no part of an address.
    for (QWidget* campo : edits())
        campo->setProperty("aceitaLeitura", false);
    SetTamanho(900, 540);
}

EntregaDbf TFormEntregaPorEcf::entrega() const
{
    return {.nvenda = m_caixa.venda.numero,
            .dtstatus = Agora(),
            .resp = edtResp->inteiro(),
            .endereco = edtEndereco->texto(),
            .bairro = edtBairro->texto(),
            .referencia = edtReferencia->texto(),
            .refcia = edtRefcia->texto(),
            .obs = edtObs->toPlainText().remove(foraDaObservacao).trimmed(),
            .coduser = CodUsuarioLogado(),
            .tel1 = edtTel1->texto(),
            .tel2 = edtTel2->texto(),
            .complemento = edtComplemento->texto()};
}

void TFormEntregaPorEcf::ProcessarRelat()
{
    VerificaEdits({edtResp, edtEndereco, edtRefcia});
    conclui();
}

bool TFormEntregaPorEcf::FormCloseQuery()
{
    return !foiDigitada()
        || PerguntaDefNao("Os dados digitados para a entrega serão descartados.\nDeseja concluir a venda sem entrega?");
}

bool TFormEntregaPorEcf::foiDigitada() const
{
    return destino() != m_doCadastro || !edtRefcia->texto().isEmpty() || !edtObs->toPlainText().trimmed().isEmpty();
}

QStringList TFormEntregaPorEcf::destino() const
{
    QStringList textos;
    for (const TAlignEdit* campo : {edtEndereco, edtComplemento, edtBairro, edtReferencia, edtTel1, edtTel2})
        textos << campo->texto();
    return textos;
}

void TFormEntregaPorEcf::buscaCliente()
{
    const auto cliente = clienteDigitado();
    if (!cliente)
        return;
    const ClienteDbf& dados = cliente->dados;
    edtNomeResp->setText(RetiraAcentos(dados.nome));
    // Enter on the same customer again keeps an address that was typed for this delivery.
    if (std::exchange(m_cliente, edtResp->inteiro()) == edtResp->inteiro())
        return;
    // A long street gives way to the house number.
    const QString numero = dados.numero > 0 ? " N. " + QString::number(dados.numero) : QString();
    edtEndereco->setText(RetiraAcentos(dados.endereco).left(edtEndereco->maxLength() - numero.size()).trimmed()
                         + numero);
    edtBairro->setText(RetiraAcentos(dados.bairro));
    edtReferencia->setText(RetiraAcentos(dados.refcia));
    edtComplemento->setText(RetiraAcentos(dados.complem));
    edtTel1->setText(RetiraAcentos(dados.fone1));
    edtTel2->setText(RetiraAcentos(cliente->fone2));
    m_doCadastro = destino();
}

std::optional<TFormEntregaPorEcf::Destinatario> TFormEntregaPorEcf::clienteDigitado()
{
    if (!EstaOnLine()) {
        const auto linha = PesquisaDbf(m_caixa.dmECF.cliente, edtResp->texto(), {{"CODIGO", edtResp}});
        return linha ? std::optional(Destinatario{*linha}) : std::nullopt;
    }
    OpcoesDeBusca opcoes;
    if (m_caixa.config.Ecf_HabilitarCadCli && PermiteCadastroCliente())
        opcoes.cadastro = [] {
            const SemEsperarTravas semEsperar(BancoCentral());
            return AbreTela(TelaCadastroCliente{-1});
        };
    const auto linha = SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}}, opcoes);
    if (!linha)
        return std::nullopt;
    const auto texto = [&](const char* coluna) { return (*linha)[coluna].texto(); };
    return Destinatario{{.nome = texto("nome"),
                         .endereco = texto("endereco"),
                         .numero = (*linha)["numero"].inteiro(),
                         .complem = texto("complem"),
                         .bairro = texto("bairro"),
                         .fone1 = texto("fone1"),
                         .refcia = texto("refcia")},
                        texto("fone2")};
}

TFormEcf_PressioneOK::TFormEcf_PressioneOK(const Caixa& caixa, Currency troco)
    : TFormPadrao("Número:  " + ComZeros(6, caixa.venda.numero))
{
    DefinePapel(this, "caixa");
    DefinePapel(lblTransacaoEncerrada, "destaque");
    DefinePapel(lblTroco, "troco");
    lblTransacaoEncerrada->setText(textoDoEncerramento(caixa));
    lblTroco->setText(CurrToStr2(troco));
    const Currency falta = FaltaDoRecebimento(caixa.venda);
    lblFalta->setText("Recebido: " + CurrToStr2(caixa.venda.total) + ". Falta: " + CurrToStr2(falta) + '.');
    DefinePapel(lblFalta, "destaque");
    monta({lblTransacaoEncerrada, lblFalta, {"Troco:", lblTroco}, new TRotulo("Pressione \"OK\" para continuar.")});
    lblFalta->setVisible(falta > 0);
    lblTroco->setVisible(troco > 0);
    // Beside the list, whose totals go away with this window.
    adjustSize();
    move(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignRight | Qt::AlignVCenter, size(),
                             screen()->availableGeometry().marginsRemoved({0, 0, 16, 0}))
             .topLeft());
    DefineAceitaLeitura(btnOK);
    aoSinal(&m_pausa, &QTimer::timeout, [this] { entrega(); });
    m_pausa.setInterval(100ms);
    aoSinal(&m_relogio, &QTimer::timeout, [this] { conta(); });
    m_relogio.start(1s);
}

bool TFormEcf_PressioneOK::eventFilter(QObject* alvo, QEvent* evento)
{
    if (evento->type() == QEvent::KeyPress && alvo == btnOK && guarda(*static_cast<QKeyEvent*>(evento)))
        return true;
    return TFormPadrao::eventFilter(alvo, evento);
}

/// The next customer's first item is being scanned, or typed. A window that changes in the middle of a scan loses some
/// of it, so all of it goes on together.
bool TFormEcf_PressioneOK::guarda(const QKeyEvent& tecla)
{
    if (!Teclado::atual() || (m_proximoItem.empty() && !EhDigito(tecla)))
        return false;
    m_relogio.stop();
    m_pausa.start();
    m_proximoItem.emplace_back(tecla.clone());
    if (EhEnter(tecla))
        entrega();
    return true;
}

void TFormEcf_PressioneOK::entrega()
{
    m_pausa.stop();
    Teclado::atual()->devolve(std::exchange(m_proximoItem, {}));
    conclui();
}

void TFormEcf_PressioneOK::conta()
{
    btnOK->SetRotulo(--m_segundos > 0 ? QString("OK (%1)").arg(m_segundos) : "OK");
    if (m_segundos > 0)
        return;
    m_relogio.stop();
    conclui();
}
