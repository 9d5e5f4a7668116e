#pragma once

#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

// The one way to call upward. A lower room declares the few operations that it needs as an interface and asks for
// provided<Interface>(). Whoever owns an implementation holds a Provision<Interface> beside it. Provisions come and go
// on the main thread, while no other thread works.

// For an interface that has several providers, each in a role of its own:
//     struct DisplayProfilePage : Role<ProfilePage> {};
template<class Interface>
struct Role {
    using Played = Interface;
};

class Providers {
public:
    // The names of all that some code of this program asks for and nobody provides just now.
    static std::vector<std::string> missing();

    static bool noteAskedFor(const std::type_info& name, bool (*isProvided)());
    [[noreturn]] static void throwMissing(const std::type_info& name);
};

template<class Name>
struct InterfaceOf : std::type_identity<Name> {};
template<class Name>
requires requires { typename Name::Played; }
struct InterfaceOf<Name> : std::type_identity<typename Name::Played> {};

// Provides the object for as long as it lives itself. A later provision hides an earlier one meanwhile.
template<class Name>
class Provision {
public:
    using Interface = typename InterfaceOf<Name>::type;

    explicit Provision(Interface& provider)
        : _provider(&provider)
        , _hidden(std::exchange(_latest, this)) {}
    ~Provision() {
        Provision** link = &_latest;
        while (*link != this)
            link = &(*link)->_hidden;
        *link = _hidden;
    }
    Provision(const Provision&) = delete;
    Provision& operator=(const Provision&) = delete;

    static Interface* current() {
        (void)_isNoted;
        return _latest ? _latest->_provider : nullptr;
    }

private:
    static bool isProvided() { return _latest; }

    static inline constinit Provision* _latest = nullptr;
    static inline const bool _isNoted = Providers::noteAskedFor(typeid(Name), isProvided);

    Interface* const _provider;
    mutable Provision* _hidden;
};

// Null when nobody provides it.
template<class Name>
auto* provided() {
    return Provision<Name>::current();
}

// For what no program can do without. Throws std::logic_error when nobody provides it.
template<class Name>
auto& required() {
    auto* const provider = provided<Name>();
    if (!provider)
        Providers::throwMissing(typeid(Name));
    return *provider;
}
