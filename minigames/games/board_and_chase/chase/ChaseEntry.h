#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

namespace Chase {
using namespace engine;

// What the entries of all four have.
class ChaseEntry : public kits::LoggingEntry {
public:
    kits::ActionTable btnLable;
    std::string level, str;  // the captions: before the level's number, and the title

    std::string strLevel() const { return level; }
    void strLevel(std::string text) { level = text.empty() ? level : text; }
    std::string strstr() const { return str; }
    void strstr(std::string text) { str = text.empty() ? str : text; }

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    virtual void Success() = 0;

protected:
    ChaseEntry() { playsAtReset = true; }

    std::string folder;  // of this copy's assets

    std::string PathOf(const std::string& asset) const { return Format("dezororevo/{}/{}.prefab", folder, asset); }
    virtual void LoadLevel() = 0;
    bool BuildRoot(Ref<Template> root);  // with its actions. False: the level was failed while it loaded
};

}
