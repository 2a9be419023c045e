#include "minigames/games/aim_and_shoot/silvanok/Player.h"
#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"

using namespace engine;

DESCRIBE(Silvanok::ZhuScr, Component) { FIELDS(lightball) }
DESCRIBE(Silvanok::JianTouMove, Component) { STATE(xiaobiao, mubiao, speed, move) }
DESCRIBE(Silvanok::Player, Component) {
    FIELDS(isplayer, zhuacrarr, jinzhanbox, isani)
    STATE(xuhao, roatespeed, starRnum, isjinzhan, jinzhanbos, isdie)
    METHODS(Beattack, DeadPanduan)
}
DESCRIBE(Silvanok::AIBossScr, Silvanok::Player) {}

namespace Silvanok {

constexpr const char *WallTag = "tag22", *ByNameTag = "tag26";  // takes arrows; fighters, guards, boxes and crossbows
constexpr int BeamBounces = 20;
constexpr float OpenBeamLength = 20;

// ---- beams ---------------------------------------------------------------------------------------------------------------------

Trace::Trace(Ref<Transform> from, int mostBounces, bool (*stops)(const SceneObject&)) {
    constexpr float offWall = 0.001f;  // or the next ray might meet the same one
    Vector3 start = from->position(), direction = from->forward();
    while (!target && path.count() <= mostBounces) {
        auto hit = Physics::Raycast(start, direction);
        if (!hit) return;
        path.Add(hit.point);
        if (stops(*hit.object)) target = hit.object;
        start = hit.point + hit.normal * offWall;
        direction = Vector3::Reflect(direction, hit.normal);
    }
}

Trace ZhuScr::SheChu() {
    Trace trace(transform, BeamBounces,
                [](auto& o) { return o.tag == WallTag || o.tag == "tag24" || o.tag == "tag25" || o.tag == ByNameTag; });
    auto& path = trace.path;
    transform->localScale({1, 1, path.empty() ? OpenBeamLength : Vector3::Distance(transform->position(), path[0])});
    if (path.empty()) return trace;
    int bounces = path.count() - 1;
    while (zhuarr.count() < bounces) zhuarr.Add(Instantiate(object, transform->parent()));
    for (int k = 0; k < zhuarr.count(); ++k) {
        zhuarr[k]->SetActive(k < bounces);
        if (k >= bounces) continue;
        auto segment = zhuarr[k]->transform;
        segment->position(path[k]);
        segment->LookAt(path[k + 1]);
        segment->localScale({1, 1, Vector3::Distance(path[k], path[k + 1])});
    }
    if (auto end = trace.target) DingDian(end->tag != WallTag || end->name() == "xi" ? path.Last() : Vector3::one * 1000);
    return trace;
}

void ZhuScr::Kavro() {
    auto trace = SheChu();
    vecarr = trace.path;
    mingzhongd = trace.target;
}

void ZhuScr::DingDian(Vector3 point) {
    if (Vector3::Distance(lightball->transform->position(), point) > 0.1f) lightball->transform->position(point);
}

void ZhuScr::Show(bool shown) {
    lightball->SetActive(shown);
    object->SetActive(shown);
    for (auto& segment : zhuarr) segment->SetActive(shown);
}

// ---- arrows --------------------------------------------------------------------------------------------------------------------

void JianTouMove::OnStarMove(Ref<SceneObject> target, const List<Vector3>& path, bool isPlayer) {
    LogInfo(isPlayer ? "-----------是玩家的子弹---" : "-----------是敌人的子弹---");
    xiaobiao = 0;
    mubiao = target;
    listweizhi = path;
    speed = isPlayer ? 1.5f : 1.6f;
    move = !path.empty();
    object->SetActive(false);  // or one that still flew would draw its trail back to the bow
    object->SetActive(move);
}

void JianTouMove::Update() {
    if (!move) return;
    if (!Game().gametype) return object->SetActive(false);  // it no longer counts, so it mustn't kill the last enemy either
    const Vector3 level(1, 0, 1), way = listweizhi[xiaobiao] - transform->position(), ahead = way.normalized() * level;
    float step = speed * 10 * Time::frameTime();
    if (ahead != Vector3::zero) transform->rotation(Quaternion::LookRotation(ahead));
    if ((way * level).length() >= step) return transform->Translate(ahead * step, true);
    if (++xiaobiao < listweizhi.count()) return;
    xiaobiao = 0;
    move = false;
    object->SetActive(false);
    if (mubiao) Strike();
}

void JianTouMove::Strike() {
    auto character = mubiao->GetComponent<Player>();
    auto named = [&](const char* word) { return mubiao->name().find(word) != std::string::npos; };
    if (mubiao->tag != ByNameTag) {
        if (character) character->Beattack();
        else if (auto hostage = mubiao->GetComponent<RenZhiScr>()) hostage->Beattack();
    } else if (character && named("jinzhan")) character->Beattack();
    else if (named("boxzha")) mubiao->GetComponent<BaoZhaBox>()->BombOver();
    else if (named("xianjin2")) mubiao->GetComponent<JiguanJian>()->OpengKai();
    else Play(SoundType::dedang, transform->parent());  // the arrow is hidden by now, and would stay silent
}

// ---- characters ----------------------------------------------------------------------------------------------------------------

void Player::Awake() { isjinzhan = object->tag == ByNameTag; }

void Player::Init(int num, bool isbos) {
    xuhao = num;
    jinzhanbos = isbos;
    StartRotate();
    auto& row = *LevelData::Find(Game().leveNum);
    if (num != 0) roatespeed = row.rtatespeed;
    if (num >= 0 && num < row.dingjiaodu.count()) {
        if (isjinzhan) LogInfo("这个是近战角色");
        else starRnum = row.dingjiaodu[num];
    }
    RotatePlay(0);
    if (isani && !isplayer) LogInfo("這是ai播放戰力動畫");
    Animate("stand");
    HideZhankai();
    auto arrow = isplayer ? Game().leveinter->jiantoumo : Game().leveinter->jiantoumoai;
    while (!isjinzhan && jiantou.size() < zhuacrarr.size())
        jiantou.Add(Instantiate(arrow, transform->parent())->AddComponent<JianTouMove>());
}

void Player::Animate(const char* state) {
    if (isani) isani->Play(state);
}

void Player::Update() {
    if (isjinzhan || hideguang) return;
    for (auto& beam : zhuacrarr) beam->SheChu();
}

void Player::StartRotate() {
    if (!isdie && !isjinzhan) starRnum = transform->eulerAngles().y;
}

void Player::RotatePlay(float num) {
    if (isdie || isjinzhan) return;
    Vector3 turn = transform->eulerAngles();
    transform->eulerAngles({turn.x, starRnum + roatespeed * num, turn.z});
}

void Player::Kavro() {
    if (isdie) return;
    Animate("attack");
    if (isjinzhan) return;
    Play(SoundType::kavro, transform);
    for (int k = 0; auto& beam : zhuacrarr) {
        beam->Kavro();
        jiantou[k]->transform->position(beam->transform->position());
        jiantou[k++]->OnStarMove(beam->MingZhong(), beam->vecarr, isplayer);
    }
}

void Player::HideZhu() {
    hideguang = true;
    for (auto& beam : zhuacrarr) beam->HideZhu();
}
void Player::ShowZhu() {
    if (isdie) return;
    for (auto& beam : zhuacrarr) beam->ShowZhu();
    hideguang = false;
    Update();  // hides the segments that are no longer used, before they are seen
}

void Player::Zhankai() {
    if (isjinzhan && !isdie) jinzhanbox->SetActive(true);
}
void Player::HideZhankai() {
    if (isjinzhan) jinzhanbox->SetActive(false);
}

void Player::Beattack() {
    using enum SoundType;
    if (std::exchange(isdie, true)) return;
    Animate("die");
    CallLater("DeadPanduan", 0.1f);
    Eventinterface::_instance->isplayno |= isplayer;
    Play(isplayer                 ? playerdie
         : isjinzhan              ? (jinzhanbos ? jinzhanboss : jinzhan)
         : zhuacrarr.count() == 1 ? yuancheng
                                  : yuanchengboss,
         transform);
    GetComponent<Collider>()->enabled(false);
    HideZhu();
    HideZhankai();
}

void Player::DeadPanduan() { Eventinterface::_instance->Pandun(); }

}
