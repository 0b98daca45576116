// What tree files may name: agent classes with their properties and methods.
#pragma once

#include "platform/behaviour/value.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <span>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace tressil {

// A CRC-32 over the text and the low byte of its length, without the final inversion.
uint32_t stringId(std::string_view text);

struct Property {
    ValueType type;
    Value (*get)(const Agent& agent);
    void (*set)(Agent& agent, Value value); // of the property's type
};

struct Method {
    ValueType result;
    std::span<const ValueType> parameters;
    Value (*call)(Agent& agent, Value* arguments); // of the parameters' types
};

class AgentMeta {
public:
    explicit AgentMeta(uint32_t signature) : signature(signature) { }

    // meta.addProperty<&Door::isOpen>("isOpen");
    template <auto field> void addProperty(std::string_view name);

    // meta.addMethod<&Door::open>("open"); a member function, a static one, or a free one that takes the agent first; of
    // up to eight arguments.
    template <auto function> void addMethod(std::string_view name);

    const Property* findProperty(std::string_view name) const; // null for an unknown one
    const Method* findMethod(std::string_view name) const;

    uint32_t signature;

private:
    std::unordered_map<uint32_t, Property> properties;
    std::unordered_map<uint32_t, Method> methods;
};

void setTotalMetaSignature(uint32_t signature);
uint32_t totalMetaSignature();

// A class that is stored again is replaced.
AgentMeta& storeMeta(uint32_t classId, AgentMeta meta);
const AgentMeta* findMeta(uint32_t classId);
void addVectorOperations(AgentMeta& meta); // known by name to every agent class; they do nothing

// Agent types that can be created by name. Registering twice or removing a missing type does nothing.
using Creator = Agent* (*)();
void registerType(const std::string& className, Creator creator); // also as "vector<className>"
void removeType(const std::string& name);
bool isTypeRegistered(const std::string& name);
template <typename Class> void registerType(const std::string& className)
{
    registerType(
        className, +[]() -> Agent* { return new Class; });
}

// Fills the metadata. The one constructed last is asked once, before the first agent is created.
class BehaviorLoader {
public:
    BehaviorLoader(); // installs itself
    BehaviorLoader(const BehaviorLoader&) = delete;
    BehaviorLoader& operator=(const BehaviorLoader&) = delete;
    virtual ~BehaviorLoader();

    virtual bool load() = 0;
    virtual bool unLoad() = 0; // at workspace::shutdown()
};

// The rest of the file implements the access to properties and methods.

namespace binding {

template <typename T> T take(Value& value)
{
    if constexpr (std::is_same_v<T, char*>)
        return std::get<std::string>(value).data();
    else
        return std::get<T>(std::move(value));
}

template <typename Result, typename... Arguments> struct Shape {
    static_assert(sizeof...(Arguments) <= 8);
    static constexpr std::array<ValueType, sizeof...(Arguments)> parameters { valueType<Arguments>()... };

    template <typename Function> static Value call(Function function, Value* arguments)
    {
        return [&]<size_t... index>(std::index_sequence<index...>)->Value
        {
            if constexpr (std::is_void_v<Result>) {
                function(take<Arguments>(arguments[index])...);
                return {};
            } else {
                return Value(std::in_place_type<Result>, function(take<Arguments>(arguments[index])...));
            }
        }
        (std::index_sequence_for<Arguments...>());
    }
};

template <auto function, typename Class, typename Result, typename... Arguments> Method method(Result (Class::*)(Arguments...))
{
    using Shape = Shape<Result, std::remove_cvref_t<Arguments>...>;
    return { valueType<Result>(), Shape::parameters, [](Agent& agent, Value* arguments) {
                auto bound = [&](auto&&... values) {
                    return (static_cast<Class&>(agent).*function)(std::forward<decltype(values)>(values)...);
                };
                return Shape::call(bound, arguments);
            } };
}

template <auto function, typename Result, typename... Arguments> Method method(Result (*)(Arguments...))
{
    using Shape = Shape<Result, std::remove_cvref_t<Arguments>...>;
    return { valueType<Result>(), Shape::parameters, [](Agent&, Value* arguments) { return Shape::call(function, arguments); } };
}

template <auto function, std::derived_from<Agent> Class, typename Result, typename... Arguments>
Method method(Result (*)(Class&, Arguments...))
{
    using Shape = Shape<Result, std::remove_cvref_t<Arguments>...>;
    return { valueType<Result>(), Shape::parameters, [](Agent& agent, Value* arguments) {
                auto bound = [&](auto&&... values) {
                    return function(static_cast<Class&>(agent), std::forward<decltype(values)>(values)...);
                };
                return Shape::call(bound, arguments);
            } };
}

template <auto field, typename Class, typename T> Property property(T Class::*)
{
    return { valueType<T>(), [](const Agent& agent) { return Value(static_cast<const Class&>(agent).*field); },
        [](Agent& agent, Value value) { static_cast<Class&>(agent).*field = take<T>(value); } };
}

}

template <auto field> void AgentMeta::addProperty(std::string_view name)
{
    properties.insert_or_assign(stringId(name), binding::property<field>(field));
}

template <auto function> void AgentMeta::addMethod(std::string_view name)
{
    methods.insert_or_assign(stringId(name), binding::method<function>(function));
}

}
