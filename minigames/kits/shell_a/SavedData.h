#pragma once
#include "minigames/host/GameEntry.h"
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

// A game's one record of progress and settings. It is read from the stored preferences when first used, and kept until the engine
// stops; a damaged one counts as none.
//
//     struct AppData : shella::SavedData<AppData>, shella::Switches {
//         static constexpr const char* Key = "TorvenikEnter.AppData";
//         void Loaded();    // completes what an older record lacks
//     };
template<class Self> class SavedData {
public:
    static Self& instance() { return *Shared(); }
    static std::shared_ptr<Self> Shared();  // for scripts
    void SaveData() const;
};

void SaveRecord(const char* key, const void* record, const Type& type);
std::string SavedText(const char* key);

template<class Self> std::shared_ptr<Self> SavedData<Self>::Shared() {
    static std::shared_ptr<Self> one;
    static const AtStage stopped(Stage::Stopped, [] { one = nullptr; });
    if (!one) {
        one = std::make_shared<Self>();
        if (auto stored = tq::StoredRecord<Self>(SavedText(Self::Key))) *one = *stored;
        one->Loaded();
    }
    return one;
}
template<class Self> void SavedData<Self>::SaveData() const { SaveRecord(Self::Key, static_cast<const Self*>(this), typeOf<Self>); }

// A daily sign-in goes on when the date has changed, but only past a day that was collected. After the last one all begin anew.
enum class SignInStep { None, NextDay, NewCycle };
SignInStep MoveSignInOn(std::string& myTime, int& yesDay, List<bool>& dayHaveOk);

struct Utils {
    static std::string PlayerId();                       // the device's, or one by chance where it has none
    static std::string GetMD5(const std::string& text);  // in capitals
    static uint64_t GetDateTime();                       // now: seconds of the local clock since 1970-01-01 08:00
};

}
