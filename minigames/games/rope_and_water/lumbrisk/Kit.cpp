#include "minigames/games/rope_and_water/lumbrisk/Kit.h"

REGISTER(Lumbrisk::PoolManager, engine::Component);
DESCRIBE(Lumbrisk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Lumbrisk::LevelStaticItem, kits::BallLevelItem) { FIELDS(m_levelLayer) }
DESCRIBE(Lumbrisk::GameUtil, engine::Component) {
    STATE(m_loadSceneCallback)
    VIEWS(Instance)
    METHODS(LoadScene)
}

namespace Lumbrisk {

void GameUtil::LoadScene(const std::string& name, Callback<void()> callback) {
    LoadSceneAsync(name);
    Scene::onLoaded.Add({this, &GameUtil::LoadSceneCallback});
    m_loadSceneCallback = std::move(callback);
}

void GameUtil::LoadSceneCallback(Ref<Scene>) {
    Scene::onLoaded.Remove({this, &GameUtil::LoadSceneCallback});
    m_loadSceneCallback.Try();
}

}
