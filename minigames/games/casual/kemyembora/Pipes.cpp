/*
 * Lets coloured water run from sources through pipes and tunnels to trees, by short rays cast anew
 * each frame. A piece asks the neighbours that its rays meet; if one holds water, it takes over
 * the colour, remembers the feeder and goes dry when that feeder does. Holding water is not yet
 * showing it: a pipe opens its channel only when its feeder's channel is full, so the water is
 * seen to pass from piece to piece. A head with a single end reports its tree to the level's
 * checker, which ends the game when the counts agree. Taps turn pieces and so change what the rays
 * meet.
 */
#include "minigames/games/casual/kemyembora/Pipes.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(KemYembora::ShuiDao, Component) {
    FIELDS(Speed, bRoot)
    STATE(radius, bOpen, NowPos)
    METHODS(OpenWater, CloseWater, GetEntirely)
    ORDER(-1)  // its material stands before others colour it
}
DESCRIBE(KemYembora::waterstart, Component) {
    FIELDS(startcolor)
    STATE(waterinthis, scanner1, scanner2, scanner3, ray1, ray2, ray3, waterpath)
}
DESCRIBE(KemYembora::WaterHolder, Component) {
    STATE(scanner1, scanner2, scanner3, ray1, ray2, ray3, watercolor, waterinthis, watercameinbecause)
    CONSTANTS(distance)
}
DESCRIBE(KemYembora::headofrays, KemYembora::WaterHolder) {
    FIELDS(nowatercolor, sourceofwaterforcolor, FlowerAnimation, maskMaterials)
    STATE(waterpath, WaterCameInPos, tree, sender, watercolorthisneeds)
    METHODS(CloseMask)
}
DESCRIBE(KemYembora::tunnel, KemYembora::WaterHolder) {}
DESCRIBE(KemYembora::cuderotation, Component) {
    FIELDS(istorot, tostop)
    STATE(MouseDown, targetRotate, num, nooftrees, connectingtrees, rot)
}
DESCRIBE(KemYembora::checker, Component) {
    FIELDS(pop)
    STATE(nooftrees, connectingtrees)
    METHODS(match)
}
DESCRIBE(KemYembora::FlowerAnimation, Component) {
    FIELDS(HuaBao, Leaf, Flower, totaltime)
    METHODS(Open, Close)
}

namespace KemYembora {

static Ref<checker> Trees() { return KemYemboraLevel::Instance ? KemYemboraLevel::Instance->Checker : nullptr; }

// ---- what a scanner sees -------------------------------------------------------------------------------------------------------

static RaycastHit Look(const Ref<SceneObject>& scanner) {
    // A head with fewer than three ends leaves the other scanners null; their empty hit counts as
    // seeing nothing.
    if (!scanner) return {};
    return Physics::Raycast(scanner->transform->position(), scanner->transform->forward(), WaterHolder::distance);
}
static bool AtAnEnd(const RaycastHit& hit) { return hit && hit.collider->object->tag == "tag15"; }
// A pipe's scanners are direct children of its head, so the parent's parent is the piece. A
// tunnel's scanners hang under its two children, so there the same two steps lead to the tunnel
// itself.
static Ref<Transform> HeadAt(const RaycastHit& hit) { return hit.collider->transform->parent(); }
// A source is known by its piece's name, which waterstart::Start sets; before that it is not found
// here.
static Ref<waterstart> SourceAt(const RaycastHit& hit) {
    return AtAnEnd(hit) && HeadAt(hit)->parent()->name() == "main" ? HeadAt(hit)->GetComponent<waterstart>() : nullptr;
}
static void FindScanners(const Ref<Transform>& head, auto& holder) {
    Ref<SceneObject>* scanners[] = {&holder.scanner1, &holder.scanner2, &holder.scanner3};
    for (int i = 0; i < std::min(head->childCount(), 3); ++i) *scanners[i] = head->child(i)->object;
}
// The channel is the first child of the piece's first child, so the order of children in a prefab
// matters.
static Ref<SceneObject> PathOf(const Ref<Transform>& head) { return head->parent()->child(0)->child(0)->object; }

// ---- who holds water -----------------------------------------------------------------------------------------------------------

static Ref<waterstart> SourceOf(const Ref<SceneObject>& feeder) {
    return feeder && feeder->name() == "main" ? feeder->GetComponent<waterstart>() : nullptr;
}

// A source wins over other water: unlike TakeFrom, this doesn't ask whether water is already here,
// and replaces both colour and feeder.
bool WaterHolder::TakeFromSource(const RaycastHit& hit) {
    auto source = SourceAt(hit);
    if (!source) return false;
    watercolor = source->startcolor;
    waterinthis = true;
    watercameinbecause = source->object;
    return true;
}

bool WaterHolder::TakeFrom(const Ref<WaterHolder>& other, Ref<SceneObject> feeder) {
    // The first feeder stays. Whoever holds water takes none from another pipe until it has run
    // dry.
    if (waterinthis || !other || !other->waterinthis) return false;
    watercolor = other->watercolor;
    waterinthis = true;
    watercameinbecause = feeder;
    return true;
}

// Asks the remembered feeder, not the rays. A source answers with its own flag, a pipe with its
// head's, and a feeder that is neither counts as dry.
bool WaterHolder::LosesWater() {
    if (!watercameinbecause) return false;
    auto source = SourceOf(watercameinbecause);
    auto head = watercameinbecause->GetComponent<headofrays>();
    if (source ? source->waterinthis : head && head->waterinthis) return false;
    watercameinbecause = nullptr;
    waterinthis = false;
    return true;
}

void waterstart::Start() {
    auto piece = transform->parent();
    piece->object->name("main");
    waterpath = PathOf(transform);
    waterpath->GetComponent<Renderer>()->material()->color(startcolor);
    auto jewels = piece->child(1);
    for (int i = 0; i < std::min(jewels->childCount(), 4); ++i) jewels->child(i)->GetComponent<Renderer>()->material()->color(startcolor);
    FindScanners(transform, *this);
}

void waterstart::Update() {
    ray1 = Look(scanner1);
    ray2 = Look(scanner2);
    ray3 = Look(scanner3);
    const int ends = transform->childCount();
    // With two ends the first ray that hits decides alone: ray2 is asked only if ray1 meets
    // nothing. With another number, an end at any ray fills the source, and hits on other things
    // leave it as it was.
    if (!ray1 && !ray2 && !ray3) waterinthis = false;
    else if (ends == 2) waterinthis = AtAnEnd(ray1 ? ray1 : ray2);
    else if (AtAnEnd(ray1) || AtAnEnd(ray2) || AtAnEnd(ray3)) waterinthis = true;
}

void tunnel::Start() {
    scanner1 = transform->child(0)->child(0)->object;
    scanner2 = transform->child(1)->child(0)->object;
}

void tunnel::Update() {
    ray1 = Look(scanner1);
    ray2 = Look(scanner2);
    if (!ray1 && !ray2) {
        waterinthis = false;
        watercameinbecause = nullptr;
        return;
    }
    if (!TakeFromSource(ray1)) TakeFromSource(ray2);
    // Sources were dealt with above. A neighbour without a headofrays gives null, which TakeFrom
    // turns down.
    for (auto& ray : {ray1, ray2})
        if (AtAnEnd(ray) && !SourceAt(ray)) TakeFrom(HeadAt(ray)->GetComponent<headofrays>(), HeadAt(ray)->object);
    LosesWater();
}

// ---- pipes ---------------------------------------------------------------------------------------------------------------------

void headofrays::Start() {
    FindScanners(transform, *this);
    waterpath = PathOf(transform);
    channel_ = waterpath->GetComponent<ShuiDao>();
    water_ = waterpath->GetComponent<Renderer>();
    // A single end means a tree. It adds itself to the checker's total here, so the level and its
    // checker must stand before the heads start.
    if (transform->childCount() != 1) return;
    tree = transform->parent()->child(2)->object;
    watercolorthisneeds = sourceofwaterforcolor->startcolor;
    ++Trees()->nooftrees;
}

void headofrays::Update() {
    ray1 = Look(scanner1);
    ray2 = Look(scanner2);
    ray3 = Look(scanner3);
    if (ray1 || ray2 || ray3) TakeIn();
    else {
        Paint(nowatercolor);
        waterinthis = false;
        watercameinbecause = nullptr;
    }
    // Takes a counted tree off the count once it is dry. As this comes before LosesWater, a tree
    // whose feeder ran dry gets one more TakeIn, in the next frame, before it is uncounted.
    if (tree && !waterinthis && !sender) Count(false);
    if (LosesWater()) Paint(nowatercolor);

    if (!waterinthis) return channel_->CloseWater();
    // Until the feeder's channel is full, the water is held but not let into this channel.
    if (!FeederIsFull()) return;
    Draw(3002);
    channel_->OpenWater(WaterCameInPos);
    Paint(watercolor);
    // Kept for when the water is lost, so that what runs off still has its colour.
    nowatercolor = watercolor;
}

void headofrays::TakeIn() {
    auto CameIn = [&](const RaycastHit& ray) {
        WaterCameInPos = ray.collider->transform->position();
        Paint(watercolor);
    };
    const RaycastHit rays[] = {ray1, ray2, ray3};
    // The search stops at the first source, so the stored position belongs to the colour that was
    // taken.
    if (auto first = std::ranges::find_if(rays, [&](auto& ray) { return TakeFromSource(ray); }); first != std::end(rays)) CameIn(*first);
    for (auto& ray : rays) {
        if (!AtAnEnd(ray) || SourceAt(ray)) continue;
        auto piece = HeadAt(ray)->parent();
        auto under = piece->object->tag == "tag20" ? piece->GetComponent<tunnel>() : nullptr;
        // A tunnel hands on its own feeder instead of itself. The pipe behind it thus depends on
        // the pipe or source before it, which is what LosesWater and FeederIsFull can ask.
        if (under ? TakeFrom(under, under->watercameinbecause) : TakeFrom(HeadAt(ray)->GetComponent<headofrays>(), HeadAt(ray)->object))
            CameIn(ray);
    }
    // Only the wanted colour counts, and `sender` keeps a watered tree from being counted again
    // each frame.
    if (tree && waterinthis && sender && watercolor == watercolorthisneeds && FeederIsFull()) Count(true);
}

bool headofrays::FeederIsFull() const {
    auto head = watercameinbecause ? watercameinbecause->GetComponent<headofrays>() : nullptr;
    // A source has no headofrays, so it counts as full at once.
    return !head || head->channel_->bRoot || head->channel_->GetEntirely();
}

void headofrays::Count(bool watered) {
    sender = !watered;
    auto trees = Trees();
    // The new number must stand before match compares the counts.
    trees->connectingtrees += watered ? 1 : -1;
    if (watered) trees->match();
    tree->transform->child(0)->GetComponent<Animator>()->SetTrigger(watered ? "scaleup" : "scaledown");
    watered ? FlowerAnimation->Open() : FlowerAnimation->Close();
    if (watered) PlaySound("treebloom");
}

void headofrays::Paint(Color color) { water_->material()->color(color); }
void headofrays::Draw(int queue) {
    for (auto& m : maskMaterials) m->renderQueue(queue);
}
void headofrays::CloseMask() { Draw(3000); }

void ShuiDao::Start() {
    water_ = GetComponent<Renderer>();
    water_->sharedMaterial(KemYemboraLevel::Instance->Water->Copy());
    NowPos = transform->position();
}
void ShuiDao::Update() {
    // Water drains at a third of the speed at which it fills. At speed 8, going from 0.08 to the
    // 0.95 of GetEntirely takes 0.87 / 8, about 0.11 seconds. Nothing limits the radius here, so
    // OpenWater and CloseWater set it anew.
    radius += (bOpen ? Speed : -Speed / 3) * Time::frameTime();
    auto water = water_->material();
    water->SetFloat("_MidPosX", NowPos.x);
    water->SetFloat("_MidPosZ", NowPos.z);
    water->SetFloat("_Radius", bRoot ? 1 : radius);
}
void ShuiDao::OpenWater(Vector3 pos) {
    // A head calls this in each frame in which its water may flow. Only the change from shut to
    // open sets the start; otherwise the radius would be thrown back to 0.08 each time.
    if (std::exchange(bOpen, true)) return;
    NowPos = pos;
    radius = 0.08f;
}
void ShuiDao::CloseWater() {
    if (!std::exchange(bOpen, false)) return;
    // The rest shrinks towards the channel's own position, no longer towards the end where it came
    // in. At speed 8 it is gone after 0.6 / (8 / 3), about 0.23 seconds.
    NowPos = transform->position();
    radius = 0.6f;
}

// ---- taps ----------------------------------------------------------------------------------------------------------------------

void cuderotation::Update() {
    if (istorot) {
        auto now = transform->rotation();
        transform->rotation(Quaternion::Slerp(now, Quaternion::Euler(0, rot + now.y, 0), 10 * Time::frameTime()));
        if (transform->rotation().y == tostop) istorot = false;
    }
    auto trees = Trees();
    nooftrees = trees->nooftrees;
    connectingtrees = trees->connectingtrees;
    // Once the counts agree, taps turn nothing, so no new turn can undo the win while Match waits.
    if (!MouseDown || nooftrees == connectingtrees) return;
    MouseDown = false;
    if (object->tag == "tag10") Turn();
}

void cuderotation::Turn() {
    // Only the first turn reads the real angle; later ones add to the last target. A piece at 0
    // that is tapped again halfway, at 45, heads for 180 and not for 135, so it stays on quarters.
    if (num++ == 0) targetRotate = {0, transform->eulerAngles().y, 0};
    targetRotate.y += 90;
    Tweens::RotateTo(transform, targetRotate, 0.15f);
    PlaySound("turn");
}

// ---- trees ---------------------------------------------------------------------------------------------------------------------

void checker::Start() { pop->SetActive(false); }

Routine checker::Match() {
    if (nooftrees != connectingtrees) co_return;
    co_await Seconds(0.2f);
    // A turn takes 0.15 seconds, so one begun just before the last tree was counted may have cut
    // off a pipe in the meantime.
    if (nooftrees != connectingtrees) co_return;
    // The counts are not looked at again from here. Finish follows after 1 + 2 seconds of show.
    KemYemboraEnter::Instance()->WinIsSure();
    pop->SetActive(true);
    PlaySound("pop");
    co_await Seconds(1);
    PlaySound("win");
    co_await Seconds(2);
    KemYemboraEnter::Instance()->Finish();
}

void FlowerAnimation::Start() {
    // Sets the closed look without a tween, with the bud's height, the leaves' tilt and the
    // flowers' size that Close moves to.
    HuaBao->localPosition({0, 1, 0});
    // One of the first two flowers is hidden by chance.
    if (Flower.count() > 1) Flower[Random::Range(0, 2)]->object->SetActive(false);
    for (int i = 0; i < Leaf.count(); ++i) Leaf[i]->localEulerAngles({60, 45 * float(i), 0});
    for (auto& f : Flower) f->localScale(Vector3::zero);
}
void FlowerAnimation::Open() { MoveTo(0, 0, 0, {0, 0.5f, 0}, 1, 180); }
void FlowerAnimation::Close() { MoveTo(1, 1, 60, {0, 0, 0}, 0, 0); }

void FlowerAnimation::MoveTo(float budHeight, float budSize, float leafTilt, Vector3 flowerPlace, float flowerSize, float flowerTurn) {
    Tweens::LocalMoveY(HuaBao, budHeight, totaltime);
    Tweens::ScaleTo(HuaBao, Vector3::one * budSize, totaltime);
    // A leaf's index fixes its heading, 0, 45, 90 degrees and so on; opening and closing change
    // only the tilt.
    for (int i = 0; i < Leaf.count(); ++i) Tweens::LocalRotateTo(Leaf[i], {leafTilt, 45 * float(i), 0}, totaltime);
    for (auto& f : Flower) {
        Tweens::LocalMoveY(f, flowerPlace.y, totaltime);
        Tweens::ScaleTo(f, Vector3::one * flowerSize, totaltime);
        Tweens::LocalRotateTo(f, {0, flowerTurn, 0}, totaltime);
    }
}

}
