#include "minigames/games/component_games/vosarnovel/Supports.h"
#include "engine/math/usable.h"
#include "minigames/games/component_games/vosarnovel/SupportsMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::SupportConfig, engine::DataAsset) {
    FIELDS(placeSfx, destroySfx, massPerMeter, moneyCostPerMeter, maxLength, canConnectNearby, breakForce, ropePartBreakForce, previewColor)
}
DESCRIBE(DezoroRevo::VoSarnovel::Supports, trelm::TrelmMono) {
    FIELDS(selfPrefabRefer, supportType, rb, offset, startJoint, endJoint, config)
    FIELDS(previewColor, canConnectNearby, moneyCostPerMeter, maxLength, breakForce)
    STATE(startPosition, endPosition, startPoint, endPoint, maxLoadPercent, isBroken, curLength, copy)
    VIEWS(moneyCost)
    METHODS(ConfigSet, UpdateCreatedBar, SetPoint, SetRigidbodyDynamic, SetOutLine, SetAsBreak)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::PressureBarView, engine::Component) {
    FIELDS(lineRenderer)
    METHODS(SetPressure)
}
DESCRIBE(DezoroRevo::VoSarnovel::Bar, DezoroRevo::VoSarnovel::Supports) {
    FIELDS(isRoad, meshRenderer, boxCollider, copyMat)
    STATE(mat, pressureBarView, p3d, p2d)
    METHODS(CreateBar, OnP2DDestro)
}
DESCRIBE(DezoroRevo::VoSarnovel::RopePart, trelm::TrelmMono) {
    FIELDS(rb, springJoint2D, hingeJoint2D)
    STATE(p3d, p2d)
    VIEWS(isBreak)
    METHODS(CreateP3d, OnBreak, ConfigSet, UpdateCreatedBar)
}
DESCRIBE(DezoroRevo::VoSarnovel::Rope, DezoroRevo::VoSarnovel::Supports) {
    FIELDS(lineRenderer, copyMat, maxOffsetMult, ropePartBreakForce)
    STATE(copy2D, ropeParts, isBreakByDistance)
    METHODS(SetCollideOn)
}

namespace DezoroRevo::VoSarnovel {

constexpr int BrokenLayer = 16, LinkLayer = 14;
constexpr float InFrontOfAll = -3.4f;  // the depth of the load lines
constexpr Color Strained{0.95f, 0.12f, 0.12f};

static float LoadOf(const Joint2D& joint) { return joint.reactionForce().length() / joint.breakForce; }
static float SlopeOf(Vector2 way) { return std::atan2(way.y, way.x) * RadToDeg; }
static void SetBreakForce(const Ref<Joint2D>& joint, float force) {
    if (joint) joint->breakForce = force;
}

// ---- every piece -----------------------------------------------------------------------------------------------------------------

void Supports::ConfigSet() {
    if (!config) return;
    previewColor = config->previewColor;
    canConnectNearby = config->canConnectNearby;
    moneyCostPerMeter = float(config->moneyCostPerMeter);
    maxLength = config->maxLength;
    breakForce = config->breakForce;
    if (const auto pins = GetComponents<HingeJoint2D>(); !startJoint && pins.count() == 2) {
        startJoint = pins[0];
        endJoint = pins[1];
    }
    SetBreakForce(startJoint, breakForce);
    SetBreakForce(endJoint, breakForce);
}

void Supports::Tie(HingeJoint2D& joint, GridPoint& to) const {
    joint.connectedBody(to.rb);
    joint.breakForce = breakForce * (to.rb && to.rb->bodyType() == BodyType2D::Static ? 1.2f : 1);
}

void Supports::SetPoint(Ref<GridPoint> curStartPoint, Ref<GridPoint> curEndPoint) {
    startPoint = curStartPoint;
    endPoint = curEndPoint;
    if (startJoint) Tie(*startJoint, *startPoint);
    if (endJoint) Tie(*endJoint, *endPoint);
    SetJoint(endPoint->transform->position());
}

void Supports::Relay() {
    UpdateCreatedBar(startPoint->transform->position(), endPoint->transform->position());
    SetPoint(startPoint, endPoint);
}

void Supports::SetRigidbodyDynamic(bool isDynamic) {
    if (rb) rb->bodyType(isDynamic ? BodyType2D::Dynamic : BodyType2D::Static);
}

void Supports::SetAsBreak() {
    isBroken = true;
    object->layer = BrokenLayer;
}

bool Supports::Parted() const {
    auto only = [](auto& point) { return point && point->isOnly(); };
    return !startJoint || !endJoint || only(startPoint) || only(endPoint);
}

void Supports::ShowLoad(Renderer& on, float load) {
    matBlcok.SetFloat("_Pressure", load);
    matBlcok.SetInt("_IsBreak", isBroken);
    const auto material = on.sharedMaterial();
    matBlcok.SetColor("_Color", Color::Lerp(material ? material->color() : Color::white, Strained, Clamp01(load)));
    on.SetPropertyBlock(matBlcok);
}

bool Supports::LeaveConstruction() {
    Ref<Supports> removed;
    Connection own;
    const auto construction = GetMgr<SupportsMgr>();
    return construction && construction->TryGetSupportConnections(this, own) &&
           construction->RemoveConnection(own->a, own->b, removed, true, true);
}

void Supports::OnJointBreak2D(Ref<Joint2D> joint) {
    LogInfo(Format("broken ->{}:{} : {}", joint->name(), joint->reactionForce().length(), joint->breakForce));
}

void Supports::OnDestroy() {
    if (auto copies = GetMgr<CopyMgr>()) copies->RemoveCopy(copy);
    TrelmMono::OnDestroy();
}

// ---- bars ------------------------------------------------------------------------------------------------------------------------

void Bar::Awake() {
    mat = meshRenderer->sharedMaterial();
    if (auto copies = GetMgr<CopyMgr>(); copies && !isRoad) copies->CreateCopy2(supportType + "-Copy", meshRenderer, copyMat, copy);
    p2d = object->AddComponent<PhysicObject2D>();
    if (auto world = GetMgr<Physic3DWorldMgr>())
        p3d = world->CreateNew3DPhyObject(supportType + "-P3D", p2d, &classOf<BoxCollider>, isRoad ? Vector3() : Copy2D::CopyOffset,
                                          object->layer);
    p2d->onDestro.Add({this, &Bar::OnP2DDestro});
}

void Bar::UpdateCreatedBar(Vector3 start, Vector3 end) {
    startPosition = start;
    endPosition = end;
    const Vector2 way = end - start;
    curLength = way.length();
    transform->position((start + end) / 2 + offset);
    transform->rotation(Quaternion::Euler({0, 0, SlopeOf(way) + (start.x > end.x ? 180.f : 0.f)}));
    const Vector3 scale = transform->localScale();
    transform->localScale({curLength, scale.y, scale.z});
    if (!isRoad && curLength > 0) boxCollider->size({(curLength - 0.6f) / curLength, 1});  // clear of its neighbours' ends
    if (config && rb) rb->mass(curLength * config->massPerMeter);
}

void Bar::SetJoint(Vector3 endPos) {
    const float length = transform->localScale().x == 0 ? 1 : transform->localScale().x;
    auto place = [&](const Ref<HingeJoint2D>& joint, Vector2 end) {
        if (joint) joint->anchor(transform->rotation().inverse() * Vector3((end - Vector2(transform->position())) / length));
    };
    place(startJoint, startPosition);
    place(endJoint, endPos);
}

void Bar::SetRigidbodyDynamic(bool isDynamic) {
    Supports::SetRigidbodyDynamic(isDynamic);
    if (pressureBarView) pressureBarView->object->SetActive(isDynamic);
}

void Bar::SetOutLine(bool isOn) {
    if (!meshRenderer) meshRenderer = GetComponent<MeshRenderer>();
    if (meshRenderer) meshRenderer->receiveShadows = !isOn;
}

void Bar::CreateBar(bool isActive) {
    const auto copies = GetMgr<CopyMgr>();
    if (pressureBarView || !copies) return;
    const auto pooled = TrelmGame::PoolObject("PressureBar", copies->transform);
    if (!pooled) return;
    pressureBarView = pooled->GetComponent<PressureBarView>();
    pooled->SetActive(isActive);
}

void Bar::ShowPressure(bool broken) {
    if (pressureBarView)
        pressureBarView->SetPressure(transform->TransformPoint({0.5f, 0, 0}), transform->TransformPoint({-0.5f, 0, 0}), broken,
                                     maxLoadPercent);
}

void Bar::LateUpdate() {
    if (dying() || !object->active()) return;
    const bool broken = isBroken || Parted();
    if (broken) SetAsBreak();
    if (!object->active()) return;
    if (!pressureBarView) CreateBar(false);
    const auto line = pressureBarView ? pressureBarView->transform : Ref<Transform>();
    if (startJoint && endJoint) {
        maxLoadPercent = std::max(LoadOf(*startJoint), LoadOf(*endJoint));
        if (rb->bodyType() == BodyType2D::Dynamic) ShowPressure(broken);
        if (line) line->position({Vector2(transform->position()), InFrontOfAll});
        maxLoadPercent = Clamp01((maxLoadPercent - 0.2f) / 0.8f);  // a light load doesn't show
        ShowLoad(*meshRenderer, isRoad ? maxLoadPercent : 0);
    } else {
        ShowLoad(*meshRenderer, isRoad ? maxLoadPercent : 0);
        if (line) line->position({Vector2(transform->position() + transform->up() * 0.15f), InFrontOfAll});
        ShowPressure(broken);
    }
}

void Bar::SetAsBreak() {
    if (isBroken) return;
    PlayPreset(*this, HapticType::LightImpact);
    Supports::SetAsBreak();
    PlaySound(config->destroySfx);
    PlayBreaking(transform->position());
    if (isRoad && LeaveConstruction()) GetMgr<SupportsMgr>()->ToDeleteSupport(this);
}

void Bar::OnP2DDestro() {
    if (!LeaveConstruction()) return;
    PlayBreaking(transform->position());
    PlaySound(config->destroySfx);
    GetMgr<SupportsMgr>()->DeleteSupport(this);
}

void Bar::OnDisable() {
    if (auto view = std::exchange(pressureBarView, nullptr)) ReturnToPool(view->object);
}

void Bar::OnDestroy() {
    if (auto world = GetMgr<Physic3DWorldMgr>()) world->Remove(p2d);
    Supports::OnDestroy();
}

void PressureBarView::Start() { lineRenderer->enabled(false); }

void PressureBarView::SetPressure(Vector3 from, Vector3 to, bool isBroken, float maxLoadPercent) {
    if (!lineRenderer) return;
    const float depth = transform->position().z + 0.05f;
    lineRenderer->positions = {{from.x, from.y, depth}, {to.x, to.y, depth}};
    lineRenderer->enabled(true);
    matBlock.SetInt("_IsBreak", isBroken);
    matBlock.SetFloat("_Pressure", maxLoadPercent);
    matBlock.SetColor("_Color",
                      isBroken ? Color(0.25f, 0.22f, 0.35f) : Color::Lerp({0.3f, 0.95f, 0.35f}, Strained, Clamp01(maxLoadPercent)));
    lineRenderer->SetPropertyBlock(matBlock);
}

// ---- ropes -----------------------------------------------------------------------------------------------------------------------

void RopePart::ConfigSet(Ref<SupportConfig> config) {
    SetBreakForce(springJoint2D, config->ropePartBreakForce);
    SetBreakForce(hingeJoint2D, config->breakForce);
}

void RopePart::CreateP3d(Callback<void()> act) {
    const auto world = GetMgr<Physic3DWorldMgr>();
    if (!world) return;
    if (!p2d) p2d = object->AddComponent<PhysicObject2D>();
    p3d = world->CreateNew3DPhyObject("RopePart-P3D", p2d, &classOf<BoxCollider>, Copy2D::CopyOffset, object->layer);
    if (auto box = p3d ? As<BoxCollider>(p3d->col) : nullptr) {  // as the link lies: from its place towards the next
        box->center({0.5f, 0, 0});
        box->size({1, 0.3f, 0.3f});
    }
    p2d->onDestro.Clear();
    p2d->onDestro.Add(act);
}

void RopePart::UpdateCreatedBar(Ref<RopePart> next) {
    constexpr float Knot = 0.1f;  // the last one only ties the rope to its point
    const Vector2 way = next ? next->transform->position() - transform->position() : Vector3(Knot, 0, 0);
    transform->rotation(Quaternion::Euler({0, 0, SlopeOf(way)}));
    const Vector3 scale = transform->localScale();
    transform->localScale({way.length(), scale.y, scale.z});
    if (next && springJoint2D) springJoint2D->connectedBody(next->rb);
}

void Rope::Awake() {
    if (auto copies = GetMgr<CopyMgr>()) copy2D = copies->CreateCopy2(supportType + "-Copy", lineRenderer, copyMat, copy);
}

void Rope::ConfigSet() {
    Supports::ConfigSet();
    if (!config) return;
    ropePartBreakForce = config->ropePartBreakForce;
    for (auto& part : ropeParts) SetBreakForce(part->springJoint2D, ropePartBreakForce);
}

void Rope::Shorten(int links) {
    while (ropeParts.count() > links)
        if (const auto part = ropeParts.Take(ropeParts.count() - 1)) {
            if (auto world = GetMgr<Physic3DWorldMgr>()) world->Remove(part->p2d);
            ReturnToPool(part->object, part->springJoint2D && part->hingeJoint2D);
        }
}

void Rope::UpdateCreatedBar(Vector3 start, Vector3 end) {
    startPosition = start;
    endPosition = end;
    transform->position((start + end) / 2 + offset);
    const float length = (Vector2(end) - Vector2(start)).length();
    if (length < 0.4f) return;
    const int segments = Bounded(CeilToInt(length / 5), 1000), links = segments + 1;
    for (int i = 0; i < links; ++i) {
        const Vector3 place = start + (end - start) * (float(i) / float(segments)) + offset;
        if (i == ropeParts.count()) {
            const auto pooled = TrelmGame::PoolObject("RopePart", place, {}, transform);
            if (!pooled) return;
            pooled->layer = LinkLayer;
            if (auto round = pooled->GetComponent<CircleCollider2D>()) round->enabled(false);
            ropeParts.Add(pooled->GetComponent<RopePart>());
            ropeParts[i]->enabled(true);
            ropeParts[i]->CreateP3d({this, &Rope::OnP2DDestro});
        }
        ropeParts[i]->transform->position(place);
        if (auto& rod = ropeParts[i]->springJoint2D) {
            rod->breakForce = ropePartBreakForce;
            rod->distance(length / float(segments));  // taut, and no shorter: that would pull the bridge apart
        }
    }
    Shorten(links);
    for (int i = 0; i < links; ++i) {
        const auto& part = ropeParts[i];
        const bool last = i == links - 1;
        part->UpdateCreatedBar(last ? nullptr : ropeParts[i + 1]);
        if (part->springJoint2D) part->springJoint2D->enabled(!last);
        if (part->hingeJoint2D) part->hingeJoint2D->enabled(i == 0 || last);
    }
    startJoint = ropeParts[0]->hingeJoint2D;
    endJoint = ropeParts.Last()->hingeJoint2D;
    curLength = length;
}

void Rope::SetJoint(Vector3) {
    for (auto& joint : {startJoint, endJoint})
        if (joint) joint->anchor({});
}

void Rope::SetRigidbodyDynamic(bool isDynamic) {
    Supports::SetRigidbodyDynamic(isDynamic);
    for (auto& part : ropeParts) part->rb->bodyType(isDynamic ? BodyType2D::Dynamic : BodyType2D::Static);
}

void Rope::SetCollideOn(bool isOn) {
    for (auto& part : ropeParts) {
        if (auto round = part->GetComponent<CircleCollider2D>()) round->enabled(false);
        if (auto box = part->GetComponent<BoxCollider2D>()) box->enabled(isOn);
    }
}

void Rope::SetAsBreak() {
    Supports::SetAsBreak();
    PlayPreset(*this, HapticType::LightImpact);
    for (auto& part : ropeParts) part->OnBreak();
    object->SetActive(false);
}

void Rope::OnP2DDestro() {
    if (LeaveConstruction()) GetMgr<SupportsMgr>()->DeleteSupport(this);
}

void Rope::LateUpdate() {
    if (dying()) return;
    maxLoadPercent = std::numeric_limits<float>::lowest();
    bool broken = isBroken || Parted();
    for (auto& part : ropeParts) {
        if (part && !part->isBreak()) maxLoadPercent = std::max(maxLoadPercent, LoadOf(*part->springJoint2D));
        else broken = true;
    }
    if (broken) return SetAsBreak();
    maxLoadPercent = std::max({LoadOf(*startJoint), LoadOf(*endJoint), maxLoadPercent});
    lineRenderer->positions.clear();
    for (auto& part : ropeParts) lineRenderer->positions.Add(part->transform->position());
    ShowLoad(*lineRenderer, maxLoadPercent);
    if (auto line = copy2D ? As<LineRenderer>(copy2D->renderer) : nullptr) {
        line->positions = lineRenderer->positions;
        for (auto& point : line->positions) point += Copy2D::CopyOffset;
    }
}

void Rope::FixedUpdate() {
    if (!startPoint || !endPoint || !config || isBreakByDistance) return;
    const float apart = Vector2::Distance(startPoint->transform->position(), endPoint->transform->position());
    if (apart <= config->maxLength * maxOffsetMult || ropeParts.empty()) return;
    if (auto middle = ropeParts[ropeParts.count() / 2]; middle && !middle->isBreak()) {
        LogInfo(name() + " Break By Distance");
        middle->springJoint2D->breakForce = 1;
        isBreakByDistance = true;
    }
}

}
