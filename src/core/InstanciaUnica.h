#pragma once

#include <QFileSystemWatcher>

#include <functional>

/// Holds the program folder for this process: two programs on one off-line store would corrupt it. The hold ends with
/// the process, however it ends.
class InstanciaUnica {
public:
    /// When the folder is already held, asks the program that holds it to come forward.
    InstanciaUnica();
    ~InstanciaUnica();

    bool primeira() const { return m_primeira; }

    /// What to do when somebody starts the program again.
    void aoChamar(std::function<void()> acao);

private:
    const int m_pasta;
    const bool m_primeira;
    QFileSystemWatcher m_campainha;
};
