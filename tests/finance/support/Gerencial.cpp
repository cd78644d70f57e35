#include "finance/support/Gerencial.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Relogio.h"

void PreparaGerencial(Banco& banco)
{
    GravaConfig("GrBaixaAutomatizada", "TRUE");
    banco.executaRoteiro(R"(
        INSERT INTO gr_placon (codigo, conta, nome, movto, atalho) VALUES
            (1, '1.00.00.00.00', 'ATIVO', '', ''), (2, '1.01.00.00.00', 'DISPONIVEL', '', ''),
            (3, '1.01.01.00.00', 'CAIXA', 'D', ''), (4, '1.01.02.00.00', 'BANCO', 'D', ''),
            (5, '2.01.00.00.00', 'FORNECEDORES', 'D', ''), (6, '3.01.00.00.00', 'VENDAS', 'C', ''),
            (7, '3.02.00.00.00', 'ENCARGOS', 'C', 'J'), (8, '3.03.00.00.00', 'ATRASO', 'C', 'M');
        INSERT INTO gr_cntcusto (codigo, nome) VALUES (1, 'LOJA'))");
}

int AbreArquivoDoDia(Banco& banco, const QString& contaFixa)
{
    const int codigo = PegaProximoNumero(banco, "GR_ARQ");
    banco.insere("gr_arq", {{"codigo", codigo}, {"diario", Hoje()}, {"cntfixo", contaFixa}, {"codfil", 1}});
    return codigo;
}
