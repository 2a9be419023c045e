#include "engine/core/engine.h"
#include "engine/core/scene.h"
#include "engine/data/jobs.h"
#include "engine/device/java.h"
#include <deque>
#include <mutex>

DESCRIBE(engine::JavaObject) {
    VIEWS(className)
    METHOD(Get, [](const JavaObject& self, const std::string& field) { return FromJava(ReadJavaField(self, "", field)); })
    METHOD(Call, [](const JavaObject& self, const std::string& method, const List<Value>& arguments) {
        return FromJava(InvokeJava(self, method, ToJavaArguments(arguments)));
    })
}
DESCRIBE(engine::JavaClass) {
    METHOD(CallStatic, [](const std::shared_ptr<JavaClass>& self, const std::string& method, const List<Value>& arguments) {
        return FromJava(self->Invoke(method, ToJavaArguments(arguments)));
    })
}

namespace engine {

struct JavaInstance {
    std::string path;
    std::map<std::string, JavaValue> fields;  // those that were written
};

namespace {

using FullAnswer = std::function<JavaValue(const JavaObject&, const std::string& method, const JavaArguments&)>;
struct Described {
    std::map<std::string, std::shared_ptr<FullAnswer>> methods;
    std::map<std::string, JavaValue> fields;
};
constexpr const char* activityClass = "android.app.Activity";

// Callers are on any thread, and an answer may itself call.
std::recursive_mutex mutex;
std::map<std::string, Described> classes;
std::deque<Java::Call> calls;
bool noting = false;  // since somebody has asked for the calls
std::shared_ptr<JavaInstance> activity;

const AtStage javaStopped(Stage::Stopped, Java::Forget);

Described& Find(const std::string& path) {
    auto i = classes.find(path);
    if (i == classes.end()) throw JavaError("no such Java class: " + path);
    return i->second;
}

void Note(const std::string& path, const std::string& method, const JavaArguments& arguments) {
    if (!noting) return;
    if (calls.size() == Java::mostNotedCalls) calls.pop_front();
    calls.push_back({path, method, arguments});
}

void SetAnswer(const std::string& path, const std::string& method, FullAnswer answer) {
    std::lock_guard lock(mutex);
    classes[path].methods[method] = std::make_shared<FullAnswer>(std::move(answer));
}

JavaValue Call(const JavaObject& object, const std::string& path, const std::string& method, const JavaArguments& arguments) {
    std::shared_ptr<FullAnswer> answer;
    {
        std::lock_guard lock(mutex);
        Note(path, method, arguments);
        auto& methods = Find(path).methods;
        auto i = methods.find(method);
        if (i == methods.end()) i = methods.find("*");
        if (i == methods.end()) throw JavaError(Format("the Java class {} has no method {}", path, method));
        answer = i->second;
    }
    return (*answer)(object, method, arguments);
}

}

JavaClass::JavaClass(const std::string& path) : path(path) {
    std::lock_guard lock(mutex);
    Find(path);
}
JavaValue JavaClass::Invoke(const std::string& method, JavaArguments arguments) const { return Call({}, path, method, arguments); }
std::string JavaObject::className() const { return instance ? instance->path : ""; }

JavaValue JavaProxy::Invoke(const std::string& method, const JavaArguments& arguments) {
    auto i = methods.find(method);
    if (i == methods.end()) throw JavaError(Format("nobody implements {}.{}", interface, method));
    return i->second(arguments);
}

JavaObject MakeJavaObject(const std::string& path, const JavaArguments& arguments) {
    std::lock_guard lock(mutex);
    Note(path, "new", arguments);
    Find(path);
    return JavaObject(std::make_shared<JavaInstance>(JavaInstance{path, {}}));
}
JavaValue InvokeJava(const JavaObject& object, const std::string& method, const JavaArguments& arguments) {
    if (!object) throw JavaError(method + " was called on null");
    return Call(object, object.instance->path, method, arguments);
}
JavaValue ReadJavaField(const JavaObject& object, const std::string& path, const std::string& field) {
    std::lock_guard lock(mutex);
    if (object)
        if (auto i = object.instance->fields.find(field); i != object.instance->fields.end()) return i->second;
    auto& where = object ? object.instance->path : path;
    auto& fields = Find(where).fields;
    auto i = fields.find(field);
    if (i == fields.end()) i = fields.find("*");
    if (i == fields.end()) throw JavaError(Format("the Java class {} has no field {}", where, field));
    return i->second;
}
void WriteJavaField(const JavaObject& object, const std::string& field, JavaValue value) {
    if (!object) throw JavaError(field + " of null was written");
    std::lock_guard lock(mutex);
    object.instance->fields[field] = std::move(value);
}

namespace Java {

JavaObject Activity() {
    std::lock_guard lock(mutex);
    if (!activity) {
        classes[activityClass];
        activity = std::make_shared<JavaInstance>(JavaInstance{activityClass, {}});
    }
    return JavaObject(activity);
}
void SendMessage(const std::string& object, const std::string& method, const std::string& text) {
    MainThread::Post([=] {
        if (auto o = engine::Find(object)) o->Send(method, text);
        else LogWarning(Format("{} for {}, which is not there", method, object));
    });
}
void Describe(const std::string& path, const std::string& method, Answer answer) {
    SetAnswer(path, method, [answer](auto&, auto& name, auto& arguments) { return answer(name, arguments); });
}
void DescribeWithObject(const std::string& path, const std::string& method, ObjectAnswer answer) {
    SetAnswer(path, method, [answer](auto& object, auto&, auto& arguments) { return answer(object, arguments); });
}
void Describe(const std::string& path, const std::string& method, JavaValue answer) {
    Describe(path, method, [answer](const std::string&, const JavaArguments&) { return answer; });
}
void DescribeField(const std::string& path, const std::string& field, JavaValue value) {
    std::lock_guard lock(mutex);
    classes[path].fields[field] = std::move(value);
}
List<Java::Call> Calls() {
    std::lock_guard lock(mutex);
    noting = true;
    List<Java::Call> all;
    for (auto& call : std::exchange(calls, {})) all.Add(std::move(call));
    return all;
}
void Forget() {
    std::lock_guard lock(mutex);
    classes.clear();
    calls.clear();
    activity = nullptr;
}

}

JavaValue ToJava(const Value& value) {
    if (!value) return {};
    switch (value.type()->kind) {
    case Kind::Bool: return *value.If<bool>();
    case Kind::Float: return *value.If<float>();
    case Kind::Double: return *value.If<double>();
    case Kind::Int64: return *value.If<int64_t>();
    case Kind::Int8:
    case Kind::UInt8:
    case Kind::Int16:
    case Kind::UInt16:
    case Kind::Int32:
    case Kind::Enum: return int32_t(value.number());
    case Kind::UInt32: return int32_t(uint32_t(value.number()));
    default: break;
    }
    if (auto* text = value.If<std::string>()) return *text;
    if (auto* texts = value.If<List<std::string>>()) return *texts;
    if (auto* object = value.If<JavaObject>()) return *object;
    throw JavaError("the Java side can't take " + value.text());
}

JavaArguments ToJavaArguments(const List<Value>& values) {
    JavaArguments all;
    for (auto& value : values) all.Add(ToJava(value));
    return all;
}

Value FromJava(const JavaValue& value) {
    return std::visit(
        [](const auto& v) -> Value {
            using T = std::decay_t<decltype(v)>;
            if constexpr (std::is_same_v<T, std::monostate> || std::is_same_v<T, std::shared_ptr<JavaProxy>>) return {};
            else if constexpr (std::is_same_v<T, char16_t>) return uint16_t(v);
            else if constexpr (std::is_same_v<T, JavaObject>) return v ? Value(v) : Value();
            else return v;
        },
        static_cast<const JavaValue::Base&>(value));
}

}
