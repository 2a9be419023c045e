#include "minigames/kits/shell_a/Copy.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/Ghost.h"
#include "minigames/kits/shell_a/MergeGrid.h"
#include "minigames/kits/shell_a/Pools.h"
#include "minigames/kits/shell_a/ResourceManager.h"
#include "minigames/kits/shell_a/SmallScreens.h"
#include "minigames/kits/shell_a/Statistics.h"
#include "minigames/kits/shell_a/Texts.h"

namespace shella {

Copy::Copy(Differences differences) : Differences(std::move(differences)) {
    const std::vector<Carried> usual = {
        {classOf<EventManager>, "EventManager"},
        {classOf<ResourceManager>, "ResourceManager"},
        {classOf<HTTP>, "Net.HTTP"},
        {classOf<Socket>, "Net.Socket"},
        {classOf<LanguageConfig>, "LanguageConfig"},
        {classOf<LocalizationManager>, "LocalizationManager"},
        {classOf<LocalizationText>, "LocalizationText"},
        {classOf<GhostEffect>, "GhostEffect"},
    };
    for (auto& list : {usual, carries})
        for (auto& carried : list) Carry(carried);
}

// ---- components by name ----------------------------------------------------------------------------------------------------------

Ref<BaseBehavior> Copy::Get(const std::string& name, Class& c) {
    auto& one = m_singletons[name];
    if (!one || one->dying()) one = As<BaseBehavior>(CreateObject(name)->AddComponent(c));
    return one;
}

void Copy::Destroy(const std::string& name) {
    const auto found = m_singletons.extract(name);
    if (found && found.mapped()) DestroyNow(found.mapped()->object);
}

void Copy::Clear() {
    for (auto& [name, one] : std::exchange(m_singletons, {}))
        if (one) DestroyNow(one->object);
}

}
