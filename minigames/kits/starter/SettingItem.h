#pragma once
#include <functional>
#include <memory>
#include <vector>

// Changes that can be taken back. The end of a level's session puts the engine's own settings back anyway: see GameEntry.h.
namespace starter {

class IRecord {
public:
    virtual ~IRecord() = default;
    virtual void Reset() = 0;
};

// Sets a value, and remembers the one before.
template<class T> class SettingItem : public IRecord {
public:
    SettingItem(const std::function<T()>& recordFunc, std::function<void(T)> setFunc, T newVal)
        : mOldVal(recordFunc()), mSetFunc(std::move(setFunc)) {
        mSetFunc(newVal);
    }
    void Reset() override { mSetFunc(mOldVal); }

private:
    T mOldVal;
    std::function<void(T)> mSetFunc;
};

// The newest first, so that a value that was changed twice ends as it began. Empties the list.
inline void ResetAll(std::vector<std::unique_ptr<IRecord>>& records) {
    for (; !records.empty(); records.pop_back()) records.back()->Reset();
}

}
