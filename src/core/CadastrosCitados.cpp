/*
 * Locks the cited records with one query per registry, then compares the codes found with those
 * asked for and throws at the first that is gone.
 */
#include "core/CadastrosCitados.h"

void ExigeCadastros(Banco& banco, const std::vector<CodigosCitados>& citados)
{
    std::vector<Sql> consultas;
    // A key-share lock holds off a DELETE until the transaction ends, yet lets edits that leave
    // the key alone go through.
    for (const auto& [tabela, codigos] : citados)
        consultas.push_back(Sql("SELECT codigo FROM " + Identificador(tabela.nome)
                                    + " WHERE codigo = ANY ($1) ORDER BY codigo FOR KEY SHARE",
                                {codigos}));
    const std::vector<Resultado> achados = banco.AbreVarias(consultas);
    for (size_t i = 0; i < citados.size(); ++i) {
        QSet<int> existentes;
        for (const Linha& linha : achados[i])
            existentes << linha[0].inteiro();
        // `achados[i]` answers `citados[i]`, as the queries were pushed in that order.
        for (const int codigo : citados[i].codigos) {
            if (codigo > 0 && !existentes.contains(codigo))
                throw Erro(
                    QString("O código %1 já não está no cadastro de %2: outro usuário o excluiu.\nNada foi gravado.")
                        .arg(codigo)
                        .arg(citados[i].tabela.titulo));
        }
    }
}
