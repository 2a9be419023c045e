#include "minigames/games/action/ubkavro/TalScenesManager.h"
#include "framework/util/log/ObjEx.h"
#include "minigames/games/action/ubkavro/TalCameraManager.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalPropsManager.h"
#include "minigames/games/action/ubkavro/TalUIManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::Baulk) { FIELDS(m_baulk, stratPos, Life) }
DESCRIBE(DezoroRevo::UbKavro::SpikeFloor) {
    FIELDS(m_baulk, CoolingTime, curCoolingTime)
    METHODS(HurtRay, HurtRole)
}
DESCRIBE(DezoroRevo::UbKavro::TalScenesManager, Component) {
    FIELDS(baulkSpeed)
    STATE(m_curScenes, m_curLever, m_doorDete, isPlayerAnim, m_curLeveId, scnesId, isPause, m_curBtnNames, m_curBaulkList, m_curSpikeFloor)
    METHODS(InitScenes, BeginScenes, NextLevel2, RestLevel, WinBack, SwitchBaulk, RestSpikeFloor, SelectScenes, InitSpikeFloor)
}

namespace DezoroRevo::UbKavro {

static const List<Ref<Transform>>& ObstaclesOf(Ref<SceneObject> room) { return room->transform->Find("obs")->children(); }

// ---- choosing a room -------------------------------------------------------------------------------------------------------------

int TalScenesManager::SelectScenes(int levelId) {
    constexpr int Levels = 16, Scenes = 3;
    const int scene = std::max(0, levelId - 1) / Levels;
    if (scene >= Scenes) {
        ObjEx::Print("", Format("There is no levelId with name {}", levelId));
        return 0;
    }
    TalMusicManager::Instance->SwitchSceneMusic(scene);
    m_curScenes = transform->Find("3DScene")->Find(Format("scene_{}", scene + 1))->object;
    return scene + 1;
}

void TalScenesManager::EnterScene() {
    scnesId = SelectScenes(m_curLeveId);
    m_curScenes->SetActive(true);
    TalUIManager::Instance->LevelNub(std::to_string(m_curLeveId));
}

// A scene's last child is the boss's room, and the one before it none: it is the land around them.
void TalScenesManager::DrawRoom() {
    auto rooms = m_curScenes->transform;
    const bool boss = TBMLevelConfig::I()->GetDataById(m_curLeveId)->Difficulty == BossLevel;
    m_curLever = rooms->child(boss ? rooms->childCount() - 1 : Random::Range(0, rooms->childCount() - 2))->object;
    m_curLever->SetActive(true);
    InitSpikeFloor();
    m_doorDete = Door()->transform->Find("DoorDete")->object;
}

Ref<Animator> TalScenesManager::Door() const {
    return m_curLever->transform->Find(scnesId == 1 ? "map/door" : Format("map/door_{}", scnesId))->GetComponent<Animator>();
}

void TalScenesManager::InitSpikeFloor() {
    for (auto& child : ObstaclesOf(m_curLever)) {
        const bool known = std::ranges::count(m_curSpikeFloor, child->object, &SpikeFloor::m_baulk);  // the room was drawn before
        if (child->name().find("spike_floor") != std::string::npos && !known) m_curSpikeFloor.Add({child->object});
    }
}

// ---- a level -------------------------------------------------------------------------------------------------------------

void TalScenesManager::InitScenes(int levelId, const kits::ActionTable& btnNames) {
    RoutineManager::Init();
    m_curLeveId = levelId;
    m_curBtnNames = btnNames;
    EnterScene();
    LogInfo(Format("选择了scene{}", scnesId));
    DrawRoom();
    if (TBMLevelConfig::I()->GetDataById(levelId)->Difficulty != BossLevel) LogInfo("随机关卡：" + m_curLever->name());
    auto fight = TalCharacterManager::Instance;
    LogInfo(std::to_string(fight->m_curEnemyWave));
    fight->InitWave();
    fight->InitKetRoles(Entrance());
    fight->KeyRoles->ModifyHpValue(levelId);
    fight->SwitchGun(levelId);
}

void TalScenesManager::BeginScenes() {
    isPause = true;
    TalCharacterManager::Instance->InitEnemy(m_curLever);
    TalCharacterManager::Instance->InitBullet();
}

void TalScenesManager::NextLevel2() {
    isPause = true;
    if (m_curLeveId == 0) return;
    isPlayerAnim = true;
    Door()->Play("closeDoor");
    TalAnimManager::Instance->AddListenAnim(Door(), {this, &TalScenesManager::NextRoom}, "closeDoor");
}

void TalScenesManager::NextRoom() {
    if (!isPlayerAnim) return;  // the level has begun anew meanwhile
    if (scnesId == 1) Door()->Play("closeDoor");
    else Door()->SetBool("closeDoor", false);
    isPlayerAnim = false;
    SwitchBaulk(true);
    m_curLever->SetActive(false);
    EnterScene();
    DrawRoom();
    auto fight = TalCharacterManager::Instance;
    fight->KetRolesNextPos(Entrance());
    BeginScenes();
    TalCameraManager::Instance->RestCamera();
}

void TalScenesManager::RestLevel() {
    if (m_curLeveId == 0) return;
    isPlayerAnim = true;
    SwitchBaulk(true);
    m_curLever->SetActive(false);
    EnterScene();
    DrawRoom();
    Door()->Play("closeDoor");
    TalAnimManager::Instance->AddListenAnim(Door(), {}, "closeDoor");

    auto fight = TalCharacterManager::Instance;
    fight->SwitchGun(m_curLeveId);
    fight->ClearAllText();
    fight->InitWave();
    TalPropsManager::Instance->RestProp();
    fight->KeyRoles->RestRolesState(m_curLeveId);
    fight->KetRolesNextPos(Entrance());
    TalCameraManager::Instance->RestCamera();
    isPlayerAnim = isPause = false;
}

void TalScenesManager::WinBack() {
    TalCharacterManager::Instance->KeyRoles->controller->GetComponent<Animator>()->SetBool("IsMove", false);
    TalMusicManager::Instance->StopeMusic();
    isPause = false;
    RoutineManager::DstoryMananger();
    kits::RunAction(m_curBtnNames, "Finish");
}

// ---- obstacles -------------------------------------------------------------------------------------------------------------------

void TalScenesManager::SwitchBaulk(bool baulkType) {
    if (baulkType) {
        for (auto& block : std::exchange(m_curBaulkList, {})) block.Restore();
        for (auto& child : ObstaclesOf(m_curLever))
            if (auto crate = child->Find("Cube"); child->object->tag == Tag::Crate && crate) {
                crate->object->SetActive(true);
                HealthBarOf(crate)->value(1);
            }
        return;
    }
    for (auto& child : ObstaclesOf(m_curLever)) {
        const std::string& tag = child->object->tag;
        if (tag == Tag::HighBlock || tag == Tag::LowBlock) m_curBaulkList.Add({child->object, child->localPosition()});
        if (tag == Tag::Barrier) child->object->SetActive(false);
    }
    if (scnesId != 1) LogInfo(std::to_string(scnesId));
    Door()->Play("openDoor");
}

void TalScenesManager::Update() {
    for (auto& block : m_curBaulkList) block.Sink(baulkSpeed);
    auto hero = TalCharacterManager::Instance->KeyRoles;
    for (int i = 0; i < m_curSpikeFloor.count(); ++i) m_curSpikeFloor[i].HurtRay(hero);  // which may end the level, and this list
}

static Ref<BoxCollider> StoneOf(Ref<SceneObject> block) { return block->transform->Find("Stone")->GetComponent<BoxCollider>(); }

void Baulk::Sink(float speed) {
    const float bottom = stratPos.y - (m_baulk->tag == Tag::HighBlock ? 0.99f : 0.54f);
    Vector3 place = m_baulk->transform->localPosition();
    if (Life && place.y > bottom) place.y -= speed * Time::frameTime();
    else {
        Life = false;
        place.y = bottom;
        StoneOf(m_baulk)->enabled(false);
    }
    m_baulk->transform->localPosition(place);
}

void Baulk::Restore() {
    m_baulk->transform->localPosition(stratPos);
    StoneOf(m_baulk)->enabled(true);
}

void SpikeFloor::HurtRay(Ref<KeyRoles> hero) {
    if (!m_baulk || !hero->controller) return;
    const Vector3 place = m_baulk->transform->position();
    auto hit = Physics::Raycast(place, hero->position() - place, 1);
    if (!hit) curCoolingTime = CoolingTime;
    else if (hit.object->tag == Tag::Hero) {
        curCoolingTime += Time::frameTime();
        HurtRole(hero);
    }
}

void SpikeFloor::HurtRole(Ref<KeyRoles> hero) {
    constexpr int Damage = 2;
    if (curCoolingTime < CoolingTime) return;
    curCoolingTime = 0;
    hero->HurtController(Damage);
}

}
