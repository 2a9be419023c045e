#pragma once
#include "engine/core/describe.h"
#include <map>
#include <variant>

// The phone's Java side by name. Off the phone a stand-in answers: it knows the classes that were described to it, and throws
// JavaError for a class, method or field that nobody described.
namespace engine {

struct JavaError : Error {
    using Error::Error;
};

struct JavaInstance;
class JavaProxy;

// An object of the Java side; false for null.
class JavaObject {
public:
    JavaObject() = default;
    template<class... A> static JavaObject New(const std::string& path, A... arguments);
    explicit JavaObject(std::shared_ptr<JavaInstance> i) : instance(std::move(i)) {}
    explicit operator bool() const { return bool(instance); }
    bool operator==(const JavaObject&) const = default;

    template<class R = void, class... A> R Call(const std::string& method, A... arguments) const;
    template<class R> R Get(const std::string& field) const;
    template<class T> void Set(const std::string& field, T value) const;
    std::string className() const;

    std::shared_ptr<JavaInstance> instance;
};

using JavaBytes = std::vector<uint8_t>;
// What travels: each width is a type of its own on the Java side. The first is null.
struct JavaValue : std::variant<std::monostate, bool, int8_t, char16_t, int16_t, int32_t, int64_t, float, double, std::string, JavaObject,
                                JavaBytes, List<std::string>, std::shared_ptr<JavaProxy>> {
    using Base = variant;
    using Base::Base;
    JavaValue(const char* text) : Base(std::string(text)) {}
    JavaValue(std::optional<std::string> text) : Base(text ? Base(std::move(*text)) : Base()) {}
    template<class T> T As() const;  // throws JavaError when it is something else
};
using JavaArguments = List<JavaValue>;

class JavaClass {
public:
    explicit JavaClass(const std::string& path);  // "com.maker.support.Wrapper"
    template<class R = void, class... A> R CallStatic(const std::string& method, A... arguments) const;
    template<class R> R Static(const std::string& field) const;
    JavaValue Invoke(const std::string& method, JavaArguments arguments) const;
    const std::string path;
};

// A native object that implements a Java interface. Java calls it on any thread.
class JavaProxy : public std::enable_shared_from_this<JavaProxy> {
public:
    explicit JavaProxy(std::string interface) : interface(std::move(interface)) {}
    virtual ~JavaProxy() = default;
    using Method = std::function<JavaValue(const JavaArguments&)>;
    std::map<std::string, Method> methods;
    JavaValue Invoke(const std::string& method, const JavaArguments& arguments);
    const std::string interface;
};

namespace Java {

JavaObject Activity();                                                                            // the running one
void SendMessage(const std::string& object, const std::string& method, const std::string& text);  // to a scene object's components

// The stand-in's side. A method or field "*" answers every name.
using Answer = std::function<JavaValue(const std::string& method, const JavaArguments&)>;
void Describe(const std::string& path, const std::string& method, Answer answer);
void Describe(const std::string& path, const std::string& method, JavaValue answer);
using ObjectAnswer = std::function<JavaValue(const JavaObject& called, const JavaArguments&)>;  // null for a static call
void DescribeWithObject(const std::string& path, const std::string& method, ObjectAnswer answer);
void DescribeField(const std::string& path, const std::string& field, JavaValue value);
struct Call {
    std::string path, method;
    JavaArguments arguments;
};
constexpr size_t mostNotedCalls = 256;
List<Call> Calls();  // the latest ones since it was last asked; none are noted before somebody asks
void Forget();       // everything described, everything noted

}

// What the templates below stand on. A field is an object's, or else a static one of the class at `path`.
JavaObject MakeJavaObject(const std::string& path, const JavaArguments& arguments);
JavaValue InvokeJava(const JavaObject& object, const std::string& method, const JavaArguments& arguments);
JavaValue ReadJavaField(const JavaObject& object, const std::string& path, const std::string& field);
void WriteJavaField(const JavaObject& object, const std::string& field, JavaValue value);

// What scripts pass about, on its way to the Java side and back. Whole numbers become 32-bit integers there. Throws JavaError
// for what Java has no use for.
JavaValue ToJava(const Value& value);
JavaArguments ToJavaArguments(const List<Value>& values);
Value FromJava(const JavaValue& value);

template<class T> T JavaValue::As() const {
    if constexpr (std::is_same_v<T, JavaValue>) return *this;
    else if constexpr (std::is_void_v<T>) return;
    else if constexpr (std::is_same_v<T, std::optional<std::string>>) return index() ? T(As<std::string>()) : T();
    else {
        if (auto* v = std::get_if<T>(static_cast<const Base*>(this))) return *v;
        if (std::holds_alternative<std::monostate>(*this) && !std::is_arithmetic_v<T>) return T{};  // null
        throw JavaError("the Java side answered with another type");
    }
}
template<class... A> JavaObject JavaObject::New(const std::string& path, A... a) {
    return MakeJavaObject(path, {JavaValue(std::move(a))...});
}
template<class R, class... A> R JavaObject::Call(const std::string& m, A... a) const {
    return InvokeJava(*this, m, {JavaValue(std::move(a))...}).template As<R>();
}
template<class R> R JavaObject::Get(const std::string& field) const { return ReadJavaField(*this, "", field).template As<R>(); }
template<class T> void JavaObject::Set(const std::string& field, T value) const { WriteJavaField(*this, field, std::move(value)); }
template<class R, class... A> R JavaClass::CallStatic(const std::string& m, A... a) const {
    return Invoke(m, {JavaValue(std::move(a))...}).template As<R>();
}
template<class R> R JavaClass::Static(const std::string& field) const { return ReadJavaField({}, path, field).template As<R>(); }

}
