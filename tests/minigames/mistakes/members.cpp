// A script's mistake is a Lua error and never the end of the process. Every described class is tried, a few in one process;
// CLASSES=word tries only those whose names hold the word.
#include "engine/core/engine.h"
#include "framework/core/LuaEnvironment.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

extern "C" const char* __asan_default_options() { return "max_allocation_size_mb=1000:quarantine_size_mb=4:malloc_context_size=4"; }

using namespace engine;

struct Careless : Component {
    int parts = 1;
    int Share() const { return 100 / parts; }
    static int Read(std::shared_ptr<Curve> curve) { return int(curve->keys.size()); }
};
DESCRIBE(Careless, Component) {
    FIELDS(parts)
    METHODS(Share, Read)
}

namespace {

const char* const mistakes[] = {"nil", "'x'", "'{}'", "{}", "gone", "0", "-1", "2^31-1", "2^31", "0/0", "1/0", "-1/0"};

// From here on nothing is written, deleted, started or sent, whatever a member means to do.
void Confine() {
    const sock_filter refuse = BPF_STMT(BPF_RET, SECCOMP_RET_ERRNO | EACCES), allow = BPF_STMT(BPF_RET, SECCOMP_RET_ALLOW);
    std::vector<sock_filter> rules = {BPF_STMT(BPF_LD | BPF_ABS, offsetof(seccomp_data, nr))};
    for (uint32_t call : {SYS_unlinkat, SYS_renameat, SYS_renameat2, SYS_mkdirat, SYS_truncate, SYS_socket, SYS_execve,
#ifdef SYS_unlink
                          SYS_unlink, SYS_rename, SYS_mkdir, SYS_rmdir, SYS_open, SYS_creat
#endif
         })
        rules.insert(rules.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ, call, 0, 1), refuse});
    rules.insert(rules.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ, SYS_openat, 0, 3), BPF_STMT(BPF_LD | BPF_ABS, offsetof(seccomp_data, args[2])),
                               BPF_JUMP(BPF_JMP | BPF_JSET, O_WRONLY | O_RDWR | O_CREAT | O_TRUNC, 0, 1), refuse, allow});
    const sock_fprog program = {uint16_t(rules.size()), rules.data()};
    if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) || syscall(SYS_seccomp, SECCOMP_SET_MODE_FILTER, SECCOMP_FILTER_FLAG_TSYNC, &program)) {
        std::perror("no confinement");
        std::abort();
    }
}

std::string ClassInLua(const Class& c) { return Format("class '{}'", c.name); }

// Of all objects scripts mostly hold scene objects.
const char* ObjectFor(const Type& t) { return t.cls == &classOf<Object> ? classOf<SceneObject>.name : t.cls->name; }

// Something that a script could rightly give.
std::string Fitting(const Type& t) {
    switch (t.kind) {
    case Kind::Bool: return "true";
    case Kind::Enum: return t.cls->Ready().values.empty() ? "0" : Format("{}", t.cls->values.back().value);
    case Kind::Text:
    case Kind::OptionalText: return "'a'";
    case Kind::Object:
    case Kind::Shared:
    case Kind::Record: return t.cls->name ? Format("new '{}'", ObjectFor(t)) : "nil";
    case Kind::List: return "{" + Fitting(*t.item) + "}";
    case Kind::Map: return "{}";
    case Kind::Function:
    case Kind::Event: return "type";
    case Kind::Class: return ClassInLua(classOf<Transform>);
    case Kind::Script: return t.cls == &classOf<LuaFunction> ? "type" : "{}";
    default: return "1";
    }
}

// The mistake, where it belongs in a value of this type; none where it would be just another of the wrong kind.
std::optional<std::string> Mistaken(const Type& t, const std::string& mistake) {
    const bool number = mistake.find_first_of("01") != mistake.npos, whole = number && mistake.find('/') == mistake.npos;
    if (mistake == "nil" || mistake == "{}") return mistake;
    switch (t.kind) {
    case Kind::Any: return mistake == "gone" ? "gone 'SceneObject'" : mistake;
    case Kind::List:
        if (auto item = Mistaken(*t.item, mistake)) return "{" + *item + "}";
        return {};
    case Kind::Record: {
        std::string fields;
        for (auto& f : t.cls->Ready().fields)
            if (number && !f.get && !f.flags && f.type->kind > Kind::Bool && f.type->kind < Kind::Enum)
                fields += f.name + ("=" + mistake + ",");
        if (!fields.empty()) return "{" + fields + "}";
        return {};
    }
    case Kind::Object: return mistake == "gone" && t.cls->name ? std::optional(Format("gone '{}'", ObjectFor(t))) : std::nullopt;
    case Kind::Text:
    case Kind::OptionalText: return mistake[0] == '\'' || mistake == "-1" ? std::optional(mistake) : std::nullopt;
    default:
        if (t.kind > Kind::Bool && t.kind <= Kind::Enum && (whole || (number && t.kind >= Kind::Float))) return mistake;
        return {};
    }
}

std::string CallOf(const Method& m, int wrong = -1, const std::string& mistake = "") {
    std::string arguments;
    for (int i = 0; i < m.signature->count; ++i)
        if (!(m.signature->outs >> i & 1) || m.signature->parameters[i]->kind >= Kind::Record)
            arguments += (arguments.empty() ? "" : ", ") + (i == wrong ? mistake : Fitting(*m.signature->parameters[i]));
    return Format("{}{}({})", m.isStatic ? "C." : "o:", m.name, arguments);
}

// Lines of Lua about the class C and a fresh one of its objects, o. After a wrong field, each method is called too.
List<std::string> Trials(const Class& c) {
    List<std::string> trials;
    for (auto* m : c.methods) {
        trials.Add(CallOf(*m));
        for (int i = 0; i < m->signature->count; ++i)
            for (auto* mistake : mistakes)
                if (auto value = Mistaken(*m->signature->parameters[i], mistake)) trials.Add(CallOf(*m, i, *value));
    }
    for (auto& f : c.fields) {
        const std::string field = (f.flags & Field::Static ? "C." : "o.") + std::string(f.name);
        trials.Add("_ = " + field);
        if (f.get ? !f.set : f.flags & Field::Constant) continue;
        const std::string after = f.flags & Field::Static ? Format("; undo = function() {} = _ end", field) : "";
        auto set = [&](const std::string& value) {
            trials.Add(Format("_ = {}{}; use(function() {} = {} end)", field, after, field, value));
        };
        set(Fitting(*f.type));  // of the right kind, but perhaps without what the class expects in it
        for (auto* mistake : mistakes)
            if (auto value = Mistaken(*f.type, mistake)) set(*value);
    }
    return trials;
}

// What the parent reads when a child has died.
struct Progress {
    int of, trial;  // the class, and its trial
    char text[400];
};

// A component or scene object below the stage; of any other class, the Lua that makes one.
Value MakeOne(const std::string& name, const Ref<Transform>& stage) {
    const Class* wanted = FindClass(name);
    auto makes = [&](const Class* c) { return c->make && c->Is(*wanted); };
    auto heir = std::ranges::find_if(AllClasses(), makes);
    Class* c = makes(wanted) || heir == AllClasses().end() ? FindClass(name) : *heir;
    if (c->isComponent || c == &classOf<SceneObject>) {
        auto object = CreateObject("tried", stage);
        if (!c->isComponent) return object;
        return c == &classOf<Transform> ? Ref<Component>(object->transform) : object->AddComponent(*c);
    }
    auto* maker = c->FindMethod("New");
    return Format("local C = {}; return {}", ClassInLua(*c), maker ? CallOf(*maker) : c->FindField("Instance") ? "C.Instance" : "C.New()");
}

bool RunsCode(const Class& c) {  // plain records leave everything to the binding
    return c.isObject || !c.methods.empty() || std::ranges::any_of(c.fields, [](auto& f) { return f.get || f.flags & Field::Static; });
}

void Try(const Class& c, Progress& progress) {
    *progress.text = 0;
    auto& lua = *Dravo::Script::LuaEnvironment::LuaEnv();
    Ref<SceneObject> stage;
    auto globals = lua.globals();
    globals.Set("class", Callback<const Class*(std::string)>([](std::string name) { return FindClass(name); }));
    globals.Set("make", Callback<Value(std::string)>([&](std::string name) { return MakeOne(name, stage->transform); }));
    globals.Set("destroy", Callback<void(Ref<Object>)>(DestroyNow));
    globals.Set("frame", Callback<void()>(Frame));
    std::string uses;
    for (auto* m : c.methods) uses += Format("set() pcall(function() {} end)\n", CallOf(*m));
    for (auto& f : c.fields)
        if (f.get) uses += Format("pcall(function() return {}.{} end)\n", f.flags & Field::Static ? "C" : "o", f.name);
    lua.Run(Format("C = {}; function use(set) set() frame() {} end", ClassInLua(c), uses) + R"lua(
        function new(name)
            local made = make(name)
            if type(made) ~= "string" then return made end
            local ok, one = pcall(loadstring(made))
            return ok and one or nil
        end
        function gone(name) local one = new(name) destroy(one) return one end
    )lua",
            "=trials");
    const auto trials = Trials(c);
    for (; progress.trial < trials.count(); ++progress.trial) {
        std::snprintf(progress.text, sizeof progress.text, "%s", trials[progress.trial].c_str());
        const itimerval work = {.it_value = {.tv_sec = 10}};  // of the processor's time, as the machine may be busy
        setitimer(ITIMER_PROF, &work, nullptr);
        alarm(60);
        const auto settings = Settings::Save();
        stage = CreateObject("stage");
        if (Guarded("trial", [&] { lua.Run(Format("o = new '{}'; {}", c.name, trials[progress.trial]), "=trial"); }))
            Guarded("frame", Frame);
        Guarded("undo", [&] { lua.Run("local f = undo; undo = nil; if f then f() end", "=undo"); });
        DestroyNow(stage);
        settings.Restore();
    }
}

constexpr int allTried = 42;           // a trial that calls exit() ends otherwise
constexpr int classesOfAProcess = 20;  // to make one costs as much as to try a class

class Mistakes : public testing::TestWithParam<int> {
protected:
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 0.02});
        Dravo::Script::LuaEnvironment::LuaEnv();
        Frame();
        ASSERT_EQ(Threads(), 1);  // the children would lack the others
    }
    void TearDown() override { Stop(); }

    // The trials that end the process, or never end themselves.
    static List<std::string> Fatal(const List<const Class*>& classes) {
        static auto& progress =
            *static_cast<Progress*>(mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
        List<std::string> fatal;
        for (progress = {}; progress.of < classes.count();) {
            std::fflush(nullptr);
            const pid_t child = fork();
            if (child == 0) {
                dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
                Confine();
                for (int left = classesOfAProcess; left > 0 && progress.of < classes.count(); --left, ++progress.of, progress.trial = 0)
                    Try(*classes[progress.of], progress);
                _exit(allTried);
            }
            if (child < 0) {
                fatal.Add("no process could be started");
                break;
            }
            int status = 0;
            waitpid(child, &status, 0);
            if (WIFEXITED(status) && WEXITSTATUS(status) == allTried) continue;
            const bool endless = WIFSIGNALED(status) && (WTERMSIG(status) == SIGPROF || WTERMSIG(status) == SIGALRM);
            fatal.Add(Format("{}: {}{}", classes[progress.of]->name, progress.text, endless ? " (endless)" : ""));
            if (*progress.text) ++progress.trial;
            else {
                ++progress.of;
                progress.trial = 0;
            }  // it ended before its first trial
        }
        return fatal;
    }
};
constexpr int shares = 8;

TEST_F(Mistakes, OfACarelessClassAreFound) {
    using testing::HasSubstr;
    EXPECT_THAT(Fatal({&classOf<Careless>.Ready()}), testing::ElementsAre("Careless: C.Read(nil)", HasSubstr("o.parts = 0")));
}

TEST_F(Mistakes, NoMemberHasANameThatScriptsCannotWrite) {
    auto fits = [](std::string_view name) {
        return std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    };
    for (auto* c : AllClasses())
        for (auto& f : c->Ready().fields) EXPECT_PRED1(fits, f.name) << c->name;
}

TEST_P(Mistakes, NeverEndTheProcess) {
    const char* word = std::getenv("CLASSES");
    List<const Class*> classes;
    for (size_t i = GetParam(); i < AllClasses().size(); i += shares) {
        const Class& c = AllClasses()[i]->Ready();
        if (RunsCode(c) && &c != &classOf<Careless> && (!word || std::strstr(c.name, word))) classes.Add(&c);
    }
    for (auto& trial : Fatal(classes)) ADD_FAILURE() << trial;
}
INSTANTIATE_TEST_SUITE_P(Share, Mistakes, testing::Range(0, shares));

}
