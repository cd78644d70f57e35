#pragma once

#include <QList>

#include <functional>

/// One field of each item, in their order: `CampoDeCada(itens, &ItemDbf::codigo)`.
template <class Itens, class Campo>
auto CampoDeCada(const Itens& itens, Campo campo)
{
    QList<std::decay_t<std::invoke_result_t<Campo, const typename Itens::value_type&>>> valores;
    valores.reserve(qsizetype(itens.size()));
    for (const auto& item : itens)
        valores << std::invoke(campo, item);
    return valores;
}
