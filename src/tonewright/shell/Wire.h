#pragma once

#include <QList>
#include <QObject>

#include <functional>
#include <memory>
#include <tuple>

// Connects every sender to every receiver. A signal reaches its receivers in this order, and in that of the rows:
//
//     {FROM(sgUpdateView, optionsModel, settingsModel), TO(onUpdateView, measurementView, profileView)}
//
// The objects may be of different classes that have a member of that name; each is a pointer, a smart pointer or a list
// of pointers. A wrong name and arguments that don't fit don't compile, nor does a class whose header isn't included.
class Wire {
public:
    using Connections = QList<QMetaObject::Connection>;

    // Objects of one class, and a signal or slot of that class.
    template<class Object, class Member>
    struct End {
        QList<Object*> objects;
        Member member;
    };

    template<class... Senders, class... Receivers>
    Wire(const std::tuple<Senders...>& senders, const std::tuple<Receivers...>& receivers)
        : _connect([=](Connections& made) {
            std::apply([&](const Senders&... from) { (connectEnds(from, receivers, made), ...); }, senders);
        }) {}

    Connections connect() const {
        Connections made;
        _connect(made);
        return made;
    }

    template<class MemberOf, class... Objects>
    static auto ends(MemberOf memberOf, const Objects&... objects) {
        return std::tuple{end(memberOf, listOf(objects))...};
    }

private:
    template<class Object>
    static QList<Object*> listOf(const QList<Object*>& objects) {
        return objects;
    }
    template<class Pointer>
    static auto listOf(const Pointer& object) {
        return QList<decltype(std::to_address(object))>{std::to_address(object)};
    }

    template<class MemberOf, class Object>
    static auto end(MemberOf memberOf, const QList<Object*>& objects) {
        auto member = memberOf(std::type_identity<Object>());
        return End<Object, decltype(member)>{objects, member};
    }

    template<class From, class... To>
    static void connectEnds(const From& from, const std::tuple<To...>& receivers, Connections& made) {
        for (auto* const sender : from.objects) {
            const auto connectTo = [&](const auto& to) {
                for (auto* const receiver : to.objects)
                    made += QObject::connect(sender, from.member, receiver, to.member);
            };
            std::apply([&](const To&... to) { (connectTo(to), ...); }, receivers);
        }
    }

    std::function<void(Connections&)> _connect;
};

#define FROM(signal, ...) Wire::ends([](auto of) { return &decltype(of)::type::signal; }, __VA_ARGS__)
#define TO(slot, ...) FROM(slot, __VA_ARGS__)
