#pragma once
#include "engine/device/java.h"

namespace Zenqa {

// One of the maker's Java classes in front of an outside service. Calls do nothing until Init has succeeded; failures are logged.
class JavaFacade {
public:
    explicit JavaFacade(const char* path) : path(path) {}
    explicit operator bool() const { return bool(found); }

    void Init(const char* firstCall = nullptr) {
        engine::Guarded(path, [&] {
            const engine::JavaClass candidate(path);
            if (firstCall) candidate.CallStatic(firstCall);
            found.emplace(candidate);
        });
    }
    void Forget() { found.reset(); }

    // `prefix` stands before an error's text in the log.
    template<class R = void, class... A> R Call(const char* prefix, const char* method, const A&... a) const {
        try {
            if (found) return found->CallStatic<R>(method, a...);
        } catch (const std::exception& e) {
            engine::LogError(prefix + std::string(e.what()));
        }
        return R();
    }

private:
    const char* const path;
    std::optional<engine::JavaClass> found;
};

}
