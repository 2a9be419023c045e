#pragma once
#include "engine/core/log.h"
#include <functional>
#include <memory>
#include <vector>

namespace Dravo::Common {

inline constexpr const char* ReleasedTwice = "Internal error. Trying to destroy object that is already released to pool.";

// Plain objects for reuse. It has no lock: its owner's will do.
template<class T> class ClassPool {
public:
    using Action = std::function<void(T&)>;
    explicit ClassPool(Action actionOnGet = {}, Action actionOnRelease = {})
        : m_ActionOnGet(std::move(actionOnGet)), m_ActionOnRelease(std::move(actionOnRelease)) {}

    int countAll = 0;
    int countInactive() const { return int(m_Stack.size()); }
    int countActive() const { return countAll - countInactive(); }

    std::shared_ptr<T> Get() {
        if (m_Stack.empty()) {
            m_Stack.push_back(std::make_shared<T>());
            ++countAll;
        }
        auto element = std::move(m_Stack.back());
        m_Stack.pop_back();
        if (m_ActionOnGet) m_ActionOnGet(*element);
        return element;
    }

    void Release(std::shared_ptr<T> element) {
        if (!m_Stack.empty() && m_Stack.back() == element) engine::LogError(ReleasedTwice);
        if (m_ActionOnRelease) m_ActionOnRelease(*element);
        m_Stack.push_back(std::move(element));
    }

private:
    std::vector<std::shared_ptr<T>> m_Stack;
    Action m_ActionOnGet, m_ActionOnRelease;
};

}
