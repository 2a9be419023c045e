#include "minigames/games/action/ubkavro/TalPropsManager.h"
#include "minigames/games/action/ubkavro/Effects.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::TalPropsManager, Component) {
    FIELDS(propHbNub, hpSpped)
    STATE(PropsPrefab, PropGroup, m_hpList, m_clearance)
    METHODS(CreatHp, AddHpEffect, DestoryHpProp, RestProp)
}

namespace DezoroRevo::UbKavro {

void TalPropsManager::Awake() {
    WithInstance::Awake();
    PropsPrefab = transform->Find("PropsPrefab")->object;
    PropGroup = transform->Find("PropGroup")->object;
}

void TalPropsManager::CreatHp(Vector3 pos) {
    constexpr float Misses = 0.4f;
    if (Random::Value() <= Misses) return LogInfo("没有掉落Hp道具");
    auto pack = Instantiate(PropsPrefab->transform->Find("hpPrfb")->object, PropGroup->transform);
    pack->transform->position(pos);
    m_hpList.Add(pack);
}

void TalPropsManager::Update() {
    if (m_hpList.empty()) m_clearance = false;
    auto hero = TalCharacterManager::Instance->KeyRoles;
    if (!hero->controller) return;
    for (int i = 0; i < m_hpList.count(); ++i) {
        auto pack = m_hpList[i]->transform;
        const Vector3 way = hero->position() - pack->position();
        if (m_clearance) pack->position(pack->position() + way.normalized() * float(hpSpped) * Time::frameTime());
        auto hit = Physics::Raycast(pack->position(), hero->position() - pack->position(), 0.5f);
        if (!hit || hit.object->tag != Tag::Hero) continue;
        hero->AddHp(propHbNub);
        AddHpEffect(pack->position());
        TalMusicManager::Instance->SetPropMusic("heal");
        DestoryHpProp(i);
    }
}

void TalPropsManager::AddHpEffect(Vector3 pos) {
    auto effect = Instantiate(PropsPrefab->transform->Find("AddHpEffect")->object, PropGroup->transform);
    effect->transform->position(pos + Vector3::up * 0.4f);
    TalAnimManager::Instance->AddListenAnim(
        effect->GetComponent<Animator>(), [effect] { Destroy(effect); }, "AddHp");
}

void TalPropsManager::DestoryHpProp(int index) {
    if (index >= 0 && index < m_hpList.count() && m_hpList[index]) Destroy(m_hpList.Take(index));
    else LogInfo("没有这个道具");
}

void TalPropsManager::RestProp() {
    for (auto& pack : std::exchange(m_hpList, {})) Destroy(pack);
}

}
