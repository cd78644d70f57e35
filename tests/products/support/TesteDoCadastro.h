#pragma once

#include "core/AssinaturaDeProduto.h"
#include "core/Configuracao.h"
#include "core/forms/FormPedeTexto.h"
#include "products/forms/cadastro/FormRegEstoque.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

/// The product registry, worked by its keys.
class TesteDoCadastro : public TesteComLoja {
protected:
    using TesteComLoja::TesteComLoja;

    struct Cadastro : TFormRegEstoque {
        using TFormRegEstoque::localiza;
    };

    static void liga(const QStringList& chaves)
    {
        for (const QString& chave : chaves)
            GravaConfig(chave, "TRUE");
    }

    /// Opens the registry, browsing, on that product.
    void abre(int produto)
    {
        form.emplace();
        form->localiza(produto);
        tela::mostra(*form);
    }

    /// The answer to the next question that asks for a text.
    static void digitara(const QString& texto)
    {
        tela::aoAbrir<TFormPedeTexto>([=](auto&) { tela::digita(texto + '\n'); });
    }

    /// Presses the key, and runs the script in the dialog that it opens.
    template <class Form>
    static void em(QKeyCombination tecla, const std::function<void()>& roteiro)
    {
        tela::aoAbrir<Form>([=](auto&) { roteiro(); });
        tela::tecla(tecla);
    }

    void salva()
    {
        operador.responde("Confirma operação", true);
        tela::tecla(Qt::Key_F7);
    }

    void processa()
    {
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    }

    QString aviso() { return operador.mensagens.isEmpty() ? QString() : operador.mensagens.takeLast(); }

    /// Whether the product's check code is that of its row.
    bool integro(int produto)
    {
        const Linha linha = *banco.linha("SELECT e.*, a.valor FROM estoque e JOIN estinc USING (codigo) "
                                         "JOIN aliquota a ON a.codigo = e.aliquota WHERE e.codigo = $1",
                                         {produto});
        return linha["assinatura"].texto()
            == est_GeraAssinatura({produto, linha["nome"].texto(), linha["icms_sai"].texto(), linha["venda"].valor(),
                                   linha["valor"].valor()});
    }

    std::optional<Cadastro> form;
};
