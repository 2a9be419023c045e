/*
 * Builds a level, keeps its background moving and clears it again. GameInfo::StartGame has
 * RoadPool make the road of the current level; RoadItem::Info then hands that road's checkpoints,
 * end and jump triggers to the pool and asks the enemy and obstacle pools for whoever and whatever
 * stands on it. The player is initialised after that, when those lists are filled. DesAllDead goes
 * the other way: it destroys checkpoint marks and corpses and empties five pools, the road's last.
 * The small components further down run on their own.
 */
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_a/quistam/Bullets.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"

DESCRIBE(QuistamEnter::GameInfo, engine::Component) {
    FIELDS(material_Hostage, enemyMat, enemyMat_bai, BgCamera, maskSprites, sceneSprites, skins, TankSprites, headSprites, CundangAnima)
    FIELDS(lighting_day, lighting_night, Bg, bgList, yunList, Yun, _speed, death, material)
    STATE(cundangList, deathObjList, isHostageDead, isLvShoot, isAdUp)
    STATIC_ALIAS(_instance, instance)
    METHODS(StartGame, DesAllDead)
}
DESCRIBE(QuistamEnter::RoadItem, QuistamEnter::Unit) {
    FIELDS(p_Num, End, relivePos, enemyPos, obsPos, jumpTriggerList)
    METHODS(Info)
}
DESCRIBE(QuistamEnter::RoadPool, engine::Component) {
    FIELDS(roadList)
    STATE(createRoadList, reliveList, End, p_Num, jumpList, tempEnemy)
    STATIC_ALIAS(_instance, instance)
    METHODS(CreateOne, DesObjAll)
}
DESCRIBE(QuistamEnter::Phonebooth, engine::Component) {
    FIELDS(noPassShow, passShow, _noPassObj, _passObj)
    METHODS(PassShow, NoPassShow)
}
DESCRIBE(QuistamEnter::CundangAnima, engine::Component) {
    FIELDS(material)
    STATE(t)
}
DESCRIBE(QuistamEnter::CameraFit, engine::Component) {}
DESCRIBE(QuistamEnter::Point, engine::Component) {}
DESCRIBE(QuistamEnter::OutPoint, engine::Component) {
    FIELDS(outPointParent)
    STATIC_ALIAS(instance, instance)
}

namespace QuistamEnter {

// ---- a level ---------------------------------------------------------------------------------------------------------------------

void GameInfo::ShowDay(bool day) {
    lighting_day->SetActive(day);
    lighting_night->SetActive(!day);
}

void GameInfo::StartGame() {
    constexpr int Bands[] = {15, 31, 47, 110};  // the last level of each sky but the fifth
    constexpr float Starts[] = {650, 1350};
    auto& data = AppData::Instance();
    const int level = UIManager::instance->LVid;
    Time::fixedStep(0.02f);
    BgCamera->enabled(true);
    isC = isFirst = false;
    if (material) material->color({1, 1, 1});
    // Must come before the next line overwrites CurrentPoint: afterwards a restart of the same
    // level, which keeps its checkpoint index, would look the same as a change of level.
    if (Player::instance->_currentPoint != level && data.CurrentPoint != level) data._index = 0;  // that was another road's checkpoint
    data.MaxPoint = data.CurrentPoint = level;
    LogInfo(Format("当前关卡Info{}", level));
    // Levels count from 1 and roads from 0, so level 1 takes roadList[0]. Init follows because the
    // road has to fill RoadPool first.
    RoadPool::instance->CreateOne({}, level - 1);
    Player::instance->Init();

    // Finds the first band whose end is not below the level: 15 gives sky 0, 16 gives 1, 40 gives
    // 2, and 111 runs past the last band and gives 4. Bands must stay in ascending order.
    const int sky = int(std::ranges::lower_bound(Bands, level) - Bands);
    Bg->sprite(bgList[sky]);
    // Sky 2, levels 32 to 47, is the one with night lighting.
    ShowDay(sky != 2);
    // Starts holds two places, so Yun may have at most two clouds. A sky without a cloud picture
    // hides them.
    for (int i = 0; i < Yun.count(); ++i) {
        const auto t = Yun[i]->transform;
        Yun[i]->object->SetActive(sky < yunList.count());
        if (sky < yunList.count()) Yun[i]->sprite(yunList[sky]);
        t->localPosition({Starts[i], t->localPosition().y, t->localPosition().z});
    }
}

void GameInfo::Update() {
    constexpr float Step = 0.05f, SecondFrom = -555, End = 1350;
    if (!Player::instance->gameStart) return;
    if (material) {
        float alpha = material->color().a;
        // Fades out by 0.05 an update, then in again. The update that reaches 0 sets isC and so
        // falls through to the second test, which means 0.05 is written and the blink turns
        // without a pause.
        if (!isC && (alpha -= Step) <= 0) {
            alpha = 0;
            isC = true;
        }
        if (isC && (alpha += Step) >= 1) {
            alpha = 1;
            isC = false;
        }
        material->color({1, 1, 1, alpha});
    }
    // The second cloud waits until the first has drifted to -555, which keeps a gap between them;
    // at a speed of 1 that takes 1205 updates from 650. After that both move, and each returns to
    // 1350 once it reaches -1350.
    for (int i = 0; i < (isFirst ? 2 : 1); ++i) {
        Vector3 at = Yun[i]->transform->localPosition();
        at.x -= _speed;
        if (at.x <= SecondFrom) isFirst = true;
        if (at.x <= -End) at.x = End;
        Yun[i]->transform->localPosition(at);
    }
}

// Distance counts along x alone. The velocity is replaced, not added to, so a body that was
// falling inwards turns outwards at once; one exactly at the spot goes right.
void GameInfo::MakeRoom(Vector3 at) {
    constexpr float Near = 4, Speed = 25;
    for (auto& fallen : deathObjList) {
        if (!fallen) continue;
        const float away = fallen->transform->position().x - at.x;
        const auto body = fallen->GetComponentInChildren<RigidBody>();
        if (body && std::abs(away) < Near) body->velocity({away < 0 ? -Speed : Speed, 0, 0});
    }
}

void GameInfo::DesAllDead() {
    // Each list is emptied before its objects are destroyed, so none of them can be reached
    // through it afterwards.
    for (auto* list : {&cundangList, &deathObjList})
        for (auto& object : std::exchange(*list, {}))
            if (object) Destroy(object);
    EnemyPool::instance->DesObjAll();
    BulletPool::instance->DesObjAll();
    EffectPool::instance->DesObjAll();
    ObsPool::instance->DesObjAll();
    RoadPool::instance->DesObjAll();
}

// ---- a road ----------------------------------------------------------------------------------------------------------------------

Ref<RoadItem> RoadPool::CreateOne(Vector3 position, int index) {
    LogInfo("关卡预制体名称 : " + roadList[index]->name());
    auto road = Make<RoadItem>(*this, roadList[index], position);
    createRoadList.Add(road);
    // Cleared before Info, which fills both again; on a level without a boss tempEnemy then stays
    // null instead of pointing at someone from the last road.
    jumpList.clear();
    tempEnemy = nullptr;
    road->Info();
    return road;
}

// Publishes this road through RoadPool, where others look for the current one, and then peoples
// it. RoadPool::instance must exist by then.
void RoadItem::Info() {
    auto& road = *RoadPool::instance;
    const auto& said = *TarvisTriggerSetting::Instance();
    for (auto& trigger : jumpTriggerList) trigger->enabled(false);
    road.jumpList = jumpTriggerList;
    road.p_Num = p_Num;
    road.End = End;
    road.reliveList = relivePos->children();
    const bool isBoss = ConfigManager::instance->Level(UIManager::instance->LVid).isBoss == 1;

    for (auto& place : enemyPos->children()) {
        // The name of the place picks the body, by the first part that matches: "hostage" wins
        // over the rest, and "3_" over "Boss1" or "5_". A part counts anywhere in the name, so
        // "13_a" matches "3_" too. Type, looks and hit points come from the place's EnemyChoose
        // instead.
        const std::string& name = place->name();
        const bool hostage = name.find("hostage") != name.npos;
        const auto person = EnemyPool::instance->CreateAt(place, hostage                           ? "_Renzhi"
                                                                 : name.find("3_") != name.npos    ? "_SlantIK"
                                                                 : name.find("Boss1") != name.npos ? "_Boss1IK"
                                                                 : name.find("Boss2") != name.npos ? "_Boss2IK"
                                                                 : name.find("5_") != name.npos    ? "_HangIK"
                                                                                                   : "_StandIK");
        const bool speaks = hostage                                  ? said.isCreateHostageUITalk
                            : person->enemyType == EnemyType::Boss   ? said.isCreateBossUITalk
                            : person->enemyType == EnemyType::Normal ? said.isCreateNormalUITalk
                                                                     : false;
        if (speaks) UIPool::instance->CreateUITalk(hostage ? UITalkType::Hostage : UITalkType::Enemy, person->transform);
        // Each person overwrites the one before, so the last child of enemyPos is the one kept as
        // the boss.
        if (isBoss) road.tempEnemy = person;
    }
    for (auto& place : obsPos->children()) {
        const auto choice = place->GetComponent<ObsChoose>();
        ObsPool::instance->CreateOne(place, place->localScale(), int(choice->obsType), choice->peoplePos);
    }
}

// ---- what stands there -----------------------------------------------------------------------------------------------------------

void Phonebooth::Show(bool passed) {
    // Each of the four objects is optional, so a booth may have just one of a pair.
    for (auto& object : {noPassShow, _noPassObj})
        if (object) object->SetActive(!passed);
    for (auto& object : {passShow, _passObj})
        if (object) object->SetActive(passed);
}
void Phonebooth::Pass(Ref<Transform> checkpoint) {
    if (auto booth = checkpoint->GetComponentInChildren<Phonebooth>()) booth->PassShow();
}

void CundangAnima::OnEnable() {
    // The material is fetched once and kept; colour and counter start afresh each time the mark is
    // switched on.
    if (!material) material = GetComponentInChildren<Renderer>()->material();
    material->color({1, 1, 1});
    t = 0;
}
void CundangAnima::Update() {
    constexpr int Stays = 30;
    if (!Player::instance->gameStart) return;
    const float alpha = material->color().a;
    // Holds still for 29 updates, then loses 0.02 an update, about 50 updates from full to
    // nothing. At 0 the first test fails and the counting stops as well.
    if (alpha > 0 && ++t >= Stays) material->color({1, 1, 1, std::max(alpha - 0.02f, 0.f)});
}

void CameraFit::Start() {
    // The height the screen would have if it were 720 wide. A 1080 by 2400 screen gives 1600, and
    // so 200 / 200 * 12.5 + 60 = 72.5 degrees. At 1500 or less the camera keeps its own angle.
    const int height = Screen::height * 720 / Screen::width;
    if (height > 1500) GetComponent<Camera>()->fieldOfView = float(height - 1400) / 200 * 12.5f + 60;
}

}
