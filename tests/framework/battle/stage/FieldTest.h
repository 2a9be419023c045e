#pragma once
#include "engine/animation/director.h"
#include "engine/device/sound.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"
#include "framework/battle/stage/CameraRigController.h"
#include "framework/core/Config.h"
#include "framework/main/utility/TSControllerManeger.h"
#include "tests/minigames/EngineTest.h"

using namespace Dravo::Battle;

// The content's field below a player, without a report and without canvases. An actor's id is its position.
class FieldTest : public EngineTest {
protected:
    void SetUp() override {
        EngineTest::SetUp();
        AddAssetSource(content);
        Dravo::Base::BattleObjectPool::Initialize();
        Dravo::Base::Config::EnableCrazingBehaviour = Dravo::Base::Config::EnableDimEffect = true;
        player = Make("art/maps/battle/rig.prefab")->AddComponent<BattlePlayer>();
        player->hub = Make("art/maps/battle/field.prefab")->GetComponent<BattleComponentHub>();
        player->hub->player = player;
        player->hub->enabled(false);  // or it would miss its canvases
        for (auto& [name, handler] : player->internalHandlers)
            handler = [name](std::string param, Ref<Episode>, Ref<Object>) { heard.push_back(name + param); };
        for (auto [id, model] : {std::pair(1, "knight"), {4, "archer"}, {6, "goblin"}, {7, "shaman"}, {8, "goblin"}}) Stand(id, model);
    }
    void TearDown() override {
        for (auto& [id, role] : player->roles) {
            role->director->Stop();
            role->node->role = nullptr;
        }
        player->roles.clear();
        Dravo::Script::TSControllerManeger::Instance()->ResetTimeScale();
        Dravo::Base::Config::EnableCrazingBehaviour = Dravo::Base::Config::EnableDimEffect = false;
        Dravo::Base::BattleObjectPool::DisposePool();
        EngineTest::TearDown();
        RemoveAssetSource(content);
    }

    static Ref<SceneObject> Make(const std::string& path) { return Instantiate(Load<Template>(path)); }
    Ref<BattleActorNode> Node(int position) const { return player->hub->actorManager->GetBattleActionNode(position); }
    Ref<Card> CardAt(int position) const { return Node(position)->card; }
    Ref<TimelineDirector> DirectorAt(int position) const { return Node(position)->GetComponent<TimelineDirector>(); }

    void Stand(int id, const std::string& model) {
        const auto role = player->roles[id] = Role::Create(player);
        role->id = role->position = id;
        role->node = Node(id);
        role->node->role = role;
        role->node->AttachActor(role->roleGO = Make("art/characters/" + model + ".prefab"), false, false, 1);
        role->director = DirectorAt(id);
        role->audio = role->node->GetComponent<AudioSource>();
        player->cameraRigController->Add(role->roleGO->transform, 1, 1);
    }

    // One list of targets a hit. The skill is a path, or its text.
    Ref<TimelineAsset> Cast(int caster, const std::string& skill, const List<ActorIds>& targets) {
        const auto action = New<EpisodeAction>();
        const auto timeline =
            skill[0] == '{' ? As<TimelineAsset>(MakeAsset(skill, classOf<TimelineAsset>, "test")) : Load<TimelineAsset>(skill);
        action->player = player;
        action->caster = caster;
        action->skill = timeline;
        action->targets = targets;
        action->onHitAction.resize(targets.size());
        action->cameraRate = 100;
        action->Play(false);
        action->skill = nullptr;  // whose tracks hold the action
        return timeline;
    }

    Ref<BattlePlayer> player;

private:
    std::shared_ptr<AssetSource> content = FolderSource("content");
};
