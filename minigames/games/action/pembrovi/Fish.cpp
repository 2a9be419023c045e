#include "minigames/games/action/pembrovi/Fish.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/pembrovi/FishControll.h"
#include "minigames/games/action/pembrovi/GameJoystickManager.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::FishGradeView, Component) {
    FIELDS(m_gradeText, m_localV3, m_changeV3)
    STATE(_rtf, _tfP, _transformX, _fishEntity)
    METHODS(ShowGrad, SetPosition, PlayAddGradEffect, PlayEffect)
}
DESCRIBE(DezoroRevo::Pembrovi::FishBase, Component) {
    STATE(fishEntity, fishGard, directionTf, armatureComponent, mouthTf, moveSpeed, _isForward, _stop, _gradePosition, OnAnimationComplete,
          _palyAction, _collider, _colliderOffset, size)
    METHODS(initWizardActor, Play, Stop, SetComponentTowards, GetMouthPostion)
}
DESCRIBE(DezoroRevo::Pembrovi::FishArmature, DezoroRevo::Pembrovi::FishBase) {
    STATE(_moveToVec, _isMove, _eulerAngles, _euler, _defaultSpeed, _eatScall, _eatFish, _addY)
    METHODS(SetEatRoation, SetGradPosition, BindingFishGradView, UnBindingFishGradeView, PlayDieAction, ChangeRoation)
}
DESCRIBE(DezoroRevo::Pembrovi::MainFish, DezoroRevo::Pembrovi::FishArmature) {
    STATE(_fishEntity)
    METHODS(MoveToPosition, MoveToRotation, SetDragRotation, SetInitValue, AddFishGrad, SetChangeEffect)
}

namespace DezoroRevo::Pembrovi {

// ---- the number ------------------------------------------------------------------------------------------------------------------

void FishGradeView::ShowGrad(SharedRef<FishEntity> fishEntity) {
    _fishEntity = fishEntity;
    m_gradeText->text(std::to_string(fishEntity->isMain ? fishEntity->currentValue : fishEntity->initValue));
    if (fishEntity->isMain) m_gradeText->color(Color::green);
}

void FishGradeView::FixedUpdate() {
    auto player = FishControll::Instance()->mainFishEntity;
    if (!_fishEntity || _fishEntity->isMain || !player) return;
    m_gradeText->color(player->currentValue < _fishEntity->initValue ? Color::red : Color::white);
}

void FishGradeView::SetPosition(Vector3 position, bool isForward) {
    if (!_fishEntity) return;
    auto joystick = GameJoystickManager::Instance();
    if (auto camera = joystick ? joystick->moveCamera() : nullptr) {
        Vector2 place;
        UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform->parent()), camera->WorldToScreenPoint(position), camera, place);
        transform->localPosition(place);
    } else transform->position(Camera::main()->WorldToScreenPoint(position));
    if (!_rtf) {
        _rtf = m_gradeText->rectTransform();
        _tfP = Vector3(float(_fishEntity->textPosition[0]), float(_fishEntity->textPosition[1]), _rtf->localPosition().z);
        _transformX = std::fabs(_tfP.x);
    }
    _tfP.x = isForward ? -_transformX : _transformX;
    _rtf->localPosition(_tfP);
}

void FishGradeView::PlayAddGradEffect(int currentValue) {
    m_gradeText->text(std::to_string(currentValue));
    m_gradeText->transform->localScale(m_localV3);
    m_tweener.Kill();
    m_tweener = Tweens::ScaleTo(m_gradeText->transform, m_changeV3, 0.3f).SetDelay(0.5f).OnComplete({this, &FishGradeView::PopBack});
}
void FishGradeView::PopBack() {
    m_tweener = Tweens::ScaleTo(m_gradeText->transform, m_localV3, 0.5f);
    SoundManager::Instance()->PlayAssetBundleSound(AudioNameConst::ding);
}

// ---- every fish ------------------------------------------------------------------------------------------------------------------

void FishBase::initWizardActor(SharedRef<FishEntity> entity, Vector3 position) {
    _stop = false;
    fishEntity = entity;
    moveSpeed = float(entity->speed);
    _isForward = moveSpeed > 0;
    transform->position(position);
    if (fishGard) fishGard->ShowGrad(entity);

    directionTf = transform->Find("fish");
    armatureComponent = GetComponentInChildren<Armature>();
    mouthTf = armatureComponent->transform->Find("mouth");
    _collider = GetComponent<Collider2D>();
    const float scale = float(entity->scall) * 0.01f;
    transform->localScale(Vector3::one * scale);
    if (auto capsule = As<CapsuleCollider2D>(_collider)) size = capsule->size() * scale;
    if (auto box = As<BoxCollider2D>(_collider)) size = box->size() * scale;
    SetComponentTowards();

    _collider->isTrigger(!entity->isMain);
    const Callback<void(std::string, ArmatureEvent)> completed(this, &FishBase::Completed);
    armatureComponent->onComplete.Remove(completed);
    if (entity->isMain) armatureComponent->onComplete.Add(completed);
    Play(_palyAction, entity->isMain && _palyAction != AnimationNameConst::stand ? -1 : 0);
}

void FishBase::Play(const std::string& action, int playTimes) {
    _palyAction = action;
    if (armatureComponent) armatureComponent->Play(action, playTimes);
}

void FishBase::SetComponentTowards() {
    if (!armatureComponent) return;
    armatureComponent->flipX = !_isForward;
    const float x = std::fabs(_collider->offset().x);
    _colliderOffset = {_isForward ? -x : x, _collider->offset().y};
    _collider->offset(_colliderOffset);
}

Vector3 FishBase::GetMouthPostion() {
    Vector3 place = mouthTf->localPosition();
    place.x = armatureComponent->flipX ? -std::fabs(place.x) : std::fabs(place.x);
    mouthTf->localPosition(place);
    return mouthTf->position();
}

// ---- fish of the sea -------------------------------------------------------------------------------------------------------------

void FishArmature::initWizardActor(SharedRef<FishEntity> entity, Vector3 position) {
    FishBase::initWizardActor(entity, position);
    _eatFish = nullptr;  // it may have left the last level in a mouth
    _moveToVec = transform->localPosition();
    SetGradPosition();
    _eulerAngles.z = 0;
    _euler = Quaternion::Euler(_eulerAngles);
}

void FishArmature::SetGradPosition() {
    _gradePosition = transform->position();
    if (fishGard) fishGard->SetPosition(_gradePosition, _isForward);
}
void FishArmature::BindingFishGradView(Ref<FishGradeView> view) {
    fishGard = view;
    SetGradPosition();
}
Ref<SceneObject> FishArmature::UnBindingFishGradeView() {
    auto view = std::exchange(fishGard, nullptr);
    return view ? view->object : nullptr;
}

void FishArmature::PullIn(float share) {
    const Vector3 here = transform->position(), mouth = _eatFish->GetMouthPostion();
    transform->position({Lerp(here.x, mouth.x, share), Lerp(here.y, mouth.y, share), here.z});
    transform->localScale(Vector3::Lerp(transform->localScale(), _eatScall, share));
}
void FishArmature::PlayDieAction(Ref<FishArmature> mainFish) {
    _eatFish = mainFish;
    _isMove = false;
}

void FishArmature::FixedUpdate() {
    if (!fishEntity || _stop || fishEntity->isMain) return;
    if (_eatFish) PullIn(0.3f);
    else transform->Translate(Vector3(moveSpeed * 0.1f, _addY) * Time::fixedStep(), true);
}
void FishArmature::LateUpdate() {  // the number goes with what is seen of it
    if (fishEntity) SetGradPosition();
}

void FishArmature::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (other->object->tag != "colider") return;
    if (other->name() == "LeftCube" || other->name() == "RightCube") _addY = float(Random::Range(-100, 100)) * 0.01f;
    KeepBetween(other);
}

// Also while it stays in the wall: there another wall, or fear, may have turned it outwards again.
void FishArmature::KeepBetween(const Ref<Collider2D>& wall) {
    if (wall->object->tag != "colider") return;
    if (wall->name() == "upCube") _addY = -std::fabs(_addY);
    if (wall->name() == "downCube") _addY = std::fabs(_addY);
    if (wall->name() == "LeftCube") moveSpeed = std::fabs(moveSpeed);
    if (wall->name() == "RightCube") moveSpeed = -std::fabs(moveSpeed);
    if (_isForward == (moveSpeed > 0)) return;
    _isForward = moveSpeed > 0;
    SetComponentTowards();
}

void FishArmature::ChangeRoation(Ref<FishArmature> mainFish) {
    if (_isForward == mainFish->_isForward) return;
    moveSpeed = -moveSpeed;
    _addY = float(Random::Range(-300, 300)) * 0.01f;
    _isForward = moveSpeed > 0;
    SetComponentTowards();
    fishEntity->isAuto = false;
    StartRoutine(Calm(fishEntity));
}
Routine FishArmature::Calm(SharedRef<FishEntity> entity) {
    co_await Seconds(1);
    entity->isAuto = true;
}

void FishArmature::SetEatRoation(Ref<FishArmature> item) {
    const float ahead = (item->transform->position().x - transform->position().x) * (_isForward ? 1.f : -1.f);
    if (_isMove || _isForward != item->_isForward || ahead >= 0) return;
    _isForward = !_isForward;
    SetComponentTowards();
}

// ---- the player's fish -----------------------------------------------------------------------------------------------------------

constexpr float MostTilt = 25;

void MainFish::FixedUpdate() {
    if (!fishEntity || _stop || !fishEntity->isMain) return;
    const float step = Time::fixedStep();
    if (_eatFish) PullIn(0.4f);
    else if (_isMove) {
        transform->localPosition(Vector3::MoveTowards(transform->localPosition(), _moveToVec, std::fabs(moveSpeed) * 0.1f * step));
        if (Vector3::Distance(transform->localPosition(), _moveToVec) == 0) {
            _isMove = false;
            _eulerAngles.z = 0;
            directionTf->Rotate({_eulerAngles.x * step, _eulerAngles.y * step, 0});
            _euler = Quaternion::Euler(_eulerAngles);
        }
    }
    directionTf->localRotation(Quaternion::Slerp(directionTf->localRotation(), _euler, step * 10));
}

void MainFish::MoveToPosition(Vector2 tVec2) {
    _isMove = true;
    _moveToVec = {tVec2.x, tVec2.y, _moveToVec.z};
}

void MainFish::MoveToRotation(Vector2 toV) {
    const Vector2 way = toV - Vector2(Camera::main()->WorldToScreenPoint(transform->position()));
    const float angle = std::atan2(way.y, way.x) * RadToDeg;
    _isForward = way.x > 0;
    if (_isForward) _eulerAngles.z = Clamp(angle, -MostTilt, MostTilt);
    else _eulerAngles.z = angle > 0 ? std::max(-MostTilt, angle - 180) : std::min(MostTilt - 360, angle - 180);
    SetComponentTowards();
    _euler = Quaternion::Euler(_eulerAngles);
}

void MainFish::SetDragRotation(Vector3 angle) {
    _isForward = angle.z > 180;
    const float level = _isForward ? 270 : 90;
    _eulerAngles = {angle.x, angle.y, Clamp(angle.z - level, -MostTilt, MostTilt)};
    _euler = Quaternion::Euler(_eulerAngles);
    SetComponentTowards();
}

void MainFish::SetInitValue(Ref<MainFish> fish) {
    _isForward = fish->_isForward;
    transform->position(fish->transform->position());
    if (fishGard) fishGard->ShowGrad(fishEntity);
    OnAnimationComplete = std::exchange(fish->OnAnimationComplete, {});
    SetComponentTowards();
    if (!fish->_isMove) return;
    _isMove = true;
    _moveToVec = fish->_moveToVec;
    _eulerAngles = fish->_eulerAngles;
    _euler = fish->_euler;
}

void MainFish::AddFishGrad(SharedRef<FishEntity> entity) {
    if (entity == _fishEntity) return LogOrdinaryError("吃到同一条鱼了");  // bitten, and then swallowed for the sake of the next one
    _fishEntity = entity;
    entity->isEat = true;
    if (fishGard) fishGard->PlayAddGradEffect(fishEntity->currentValue + entity->initValue);
}

void MainFish::SetChangeEffect(Ref<SceneObject> changeEffectObj) {
    changeEffectObj->transform->SetParent(transform, false);
    changeEffectObj->transform->localPosition({});
    changeEffectObj->SetActive(false);
}

}
