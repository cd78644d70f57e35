#pragma once

class Banco;

/// For the length of a scope, a lost connection is not opened again: the server keeps something for it outside any
/// transaction, such as a lock, which ended with it.
class MesmaConexao {
public:
    explicit MesmaConexao(const Banco& banco);
    ~MesmaConexao();
    MesmaConexao(const MesmaConexao&) = delete;
    MesmaConexao& operator=(const MesmaConexao&) = delete;

    static bool exigidaPor(const Banco& banco);

private:
    const Banco& m_banco;
};
