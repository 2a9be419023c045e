#include "minigames/games/line_drawing/cressaly/CressalyEnter.h"
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/line_drawing/cressaly/WorldManager.h"

DESCRIBE(Cressaly::CressalyEnter, kits::WorldEntry) { VIEWS(Instance) }
DESCRIBE(PexCressaly::CressalyEnter, kits::WorldEntry) { VIEWS(Instance) }
DESCRIBE(VuVantorius::VuVantoriusEnter, kits::WorldEntry) { VIEWS(Instance) }

namespace Cressaly {

std::string Entry::Caption(int level) const {
    const auto word = levelWord_ ? Dravo::Common::GameSchemeProxy::Lang::Get(levelWord_).value_or("") : "Level";
    return Format("{} {}", word, level);
}

List<std::string> Entry::Paths() const { return {PathOf("prefab/game"), PathOf(Format("prefab/level/level{}", levelId))}; }

void Entry::Furnish(const Assets& assets) {
    Physics::IgnoreLayerCollision(LayerByName("L12"), LayerByName("L13"));  // the figure and its handle
    Physics::defaultSolverIterations(60);                                   // or its hands leave the bar at each corner of the way
    QualitySettings::antiAliasing = 8;
    KeepAcrossScenes(gameObj);
    Instantiate(As<Template>(assets.at(Paths()[1])), gameObj->transform->Find("World"));
    WorldManager::Instance->mEntry = this;
}

}
