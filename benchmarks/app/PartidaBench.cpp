/*
 * Times the program from start to login, and from login to a till with 200,000 offline products,
 * with a memory limit at both points. One timer serves both stretches, restarted just before the
 * credentials are typed.
 */
#include "app/forms/Aplicacao.h"
#include "core/forms/FormIdentificacao.h"
#include "offline/Publicacao.h"
#include "offline/support/MuitosProdutos.h"
#include "support/Medicao.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

#include <QElapsedTimer>

#include <malloc.h>

using PartidaGrande = TesteComLoja;

TEST_F(PartidaGrande, FromStartToLoginAndToTheFirstSale)
{
    PublicaPacoteOffLine(banco, LojaDemonstracao::filial);
    {
        // The inner scope closes this base before the program starts.
        BaseOffLine base;
        CadastraProdutosOffLine(base, 200'000);
    }
    // Returns heap freed during the preparation to the system, so that it does not count as the
    // program's memory.
    malloc_trim(0);

    QElapsedTimer relogio;
    relogio.start();
    Aplicacao aplicacao;
    // Registered before parte(), during which the login window opens.
    tela::aoAbrir<TFormLogin>([&](auto&) {
        FiguraAte("app.start_to_login", double(relogio.elapsed()), "ms", 2000);
        FiguraAte("app.memory_at_login", MemoriaResidenteMB(), "MB", 250);
        relogio.restart();
        tela::digita("2\n" + senhaDaLoja + "\n");
    });
    ASSERT_TRUE(aplicacao.parte());
    Figura("app.login_to_till_200k", double(relogio.elapsed()), "ms");
    FiguraAte("app.memory_at_till_200k", MemoriaResidenteMB(), "MB", 250);
}
