/*
 * Holds the helpers the rest of the game leans on: two object pools, searches through the object
 * tree, pointer tests, and functions on times, texts and numbers. Both pools keep returned objects
 * switched off below a transform and move them with PutBelow, but only ObjectPool marks its copies
 * and so can tell its own from strangers. The time functions that say how far off or how long ago
 * something is measure against getCurrentTime, in whole seconds. Apart from the pools' lists of
 * waiting objects, nothing here keeps state between calls.
 */
#include "minigames/games/action/pembrovi/Toolbox.h"
#include "engine/data/deep-copy.h"
#include "engine/draw/camera.h"
#include "minigames/kits/small/Glommet.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::Utilities::ObjectPool, Component) {
    FIELDS(prefab)
    STATE(inactiveInstances)
    METHODS(GetObject, ReturnObject, ClearPoolChildCount)
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::PooledObject, Component) { FIELDS(pool) }
DESCRIBE(DezoroRevo::Pembrovi::Utilities::SceneObjectPool) {
    STATE(_parent, _inactiveInstances)
    METHODS(SetTarget, GetObject, ReturnObject, Clear, GetCount)
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::SceneObjectExtension) {
    METHODS(GetChildListByName, GetChildByName)
    METHOD(AddOrGetComponent, [](Ref<SceneObject> target, Class* type) {
        // Scripts pass the class as a value, so it can be missing here, unlike in the template
        // version.
        if (!type) throw Error("a component's class is missing");
        auto found = target->GetComponent(*type);
        return found ? found : target->AddComponent(*type);
    })
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::TransformExtension) {
    METHODS(GetChildListByName, DistanceByTransform, WorldToUIPoint, LocalWorldToUIPoint)
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::StringExtension) {
    METHODS(IsNullOrEmpty, IsNotNullOrEmpty, IsNullOrWhiteSpace, IsNotNullOrWhiteSpace)
}
DESCRIBE(DezoroRevo::Pembrovi::Utilities::Utilities) {
    OVERLOAD(IsPointerOverUIObject, bool())
    OVERLOAD(IsPointerOverUIObject, bool(Ref<Canvas>, Vector2))
    METHODS(FromUnixTime, getCurrentTime, FormatSeconds, FormatSecondsToString, FormatMinuteToString, FormatSecondsToHours,
            getTimeNowInFormat, getTimeSub, getTimeStringBySeconds, getTimeStringByMinute, getShortStringBySeconds, IsPhoneNumberValid,
            IsUserNameValid, FormatMoneyCount, DistanceInMeters, GenerateRandomCode, ClearObjectPool, objectCopy, ChangeTextColor)
}

namespace DezoroRevo::Pembrovi::Utilities {

// ---- pools -----------------------------------------------------------------------------------------------------------------------

static void PutBelow(const Ref<SceneObject>& object, const Ref<Transform>& parent, bool active) {
    // The object keeps its local placement under the new parent, since false asks not to preserve
    // the world position. Switching it on comes last, so a lent object wakes up already in its new
    // place.
    object->transform->SetParent(parent, false);
    object->transform->SetLast();
    object->SetActive(active);
}

Ref<SceneObject> ObjectPool::GetObject(Ref<Transform> parent) {
    Ref<SceneObject> lent;
    // Only a fresh copy gets the PooledObject mark. It stays on the object through later loans,
    // and ReturnObject relies on it.
    if (inactiveInstances.empty()) (lent = Instantiate(prefab))->AddComponent<PooledObject>()->pool = this;
    else lent = inactiveInstances.Take(inactiveInstances.count() - 1);
    PutBelow(lent, parent, true);
    return lent;
}

void ObjectPool::ReturnObject(Ref<SceneObject> toReturn) {
    // A second return of the same object does nothing; listed twice, it could be lent to two
    // borrowers at once.
    if (inactiveInstances.Contains(toReturn)) return;
    // An object without a mark, or with another pool's mark, is destroyed instead of kept, so
    // don't hand over anything that is still needed elsewhere.
    if (auto mark = toReturn->GetComponent<PooledObject>(); !mark || mark->pool != this) {
        LogWarning(toReturn->name() + " was returned to a pool it wasn't spawned from! Destroying.");
        return Destroy(toReturn);
    }
    PutBelow(toReturn, transform, false);
    inactiveInstances.Add(toReturn);
}

void ObjectPool::ClearPoolChildCount(Ref<ObjectPool> objPool, Ref<Transform> poolTransform) {
    // The search goes by marks and at any depth, so unmarked children stay where they are. A
    // marked object from another pool is destroyed by ReturnObject.
    for (auto& mark : poolTransform->GetComponentsInChildren<PooledObject>()) objPool->ReturnObject(mark->object);
}

Ref<SceneObject> SceneObjectPool::GetObject(Ref<Transform> parent) {
    // SetTarget must have supplied a template before the list runs empty. Changing the template
    // later leaves the copies already waiting as they are.
    auto lent = _inactiveInstances.empty() ? Instantiate(prefab_) : _inactiveInstances.Take(0);
    PutBelow(lent, parent, true);
    return lent;
}
void SceneObjectPool::ReturnObject(Ref<SceneObject> toReturn) {
    // Only repeated returns are refused. There is no mark to check, so any other object is taken
    // in and may be lent out later.
    if (_inactiveInstances.Contains(toReturn)) return;
    PutBelow(toReturn, _parent, false);
    _inactiveInstances.Add(toReturn);
}
void SceneObjectPool::Clear() {
    // The list is emptied before the first object is destroyed, so the pool can't lend one that is
    // about to go. Objects on loan are not touched.
    for (auto& waiting : std::exchange(_inactiveInstances, {})) Destroy(waiting);
}

// ---- objects ---------------------------------------------------------------------------------------------------------------------

List<Ref<Transform>> TransformExtension::GetChildListByName(Ref<Transform> target, const std::string& name) {
    List<Ref<Transform>> found;
    for (auto& child : target->children()) {
        // A match goes in before the matches below it, which gives tree order. The target itself
        // isn't compared, only what lies below it.
        if (child->name() == name) found.Add(child);
        found.AddRange(GetChildListByName(child, name));
    }
    return found;
}
List<Ref<SceneObject>> SceneObjectExtension::GetChildListByName(Ref<SceneObject> target, const std::string& name) {
    List<Ref<SceneObject>> found;
    for (auto& child : TransformExtension::GetChildListByName(target->transform, name)) found.Add(child->object);
    return found;
}
Ref<Transform> SceneObjectExtension::GetChildByName(Ref<Transform> target, const std::string& name) {
    // The whole tree is searched even though only the first match is used; none gives null. Keep
    // the result rather than asking each frame.
    auto all = TransformExtension::GetChildListByName(target, name);
    return all.empty() ? nullptr : all[0];
}
float TransformExtension::DistanceByTransform(Ref<Transform> target, Ref<Transform> transform) {
    return Vector3::Distance(target->position(), transform->position());
}
Vector2 TransformExtension::WorldToUIPoint(Ref<Transform> target) { return Camera::main()->WorldToScreenPoint(target->position()); }
Vector2 TransformExtension::LocalWorldToUIPoint(Ref<Transform> target) {
    return Camera::main()->WorldToScreenPoint(target->localPosition());
}

bool Utilities::IsPointerOverUIObject() { return kits::GlommetScreen::IsOnUI(Input::pointerPosition()); }
bool Utilities::IsPointerOverUIObject(Ref<Canvas> canvas, Vector2 screenPosition) {
    PointerEvent event;
    event.position = screenPosition;
    List<RaycastResult> hits;
    // Asks this canvas's own raycaster, so interface elements on other canvases don't count. The
    // canvas object must carry a UiRaycaster.
    canvas->GetComponent<UiRaycaster>()->Raycast(event, hits);
    return !hits.empty();
}
void Utilities::ClearObjectPool(Ref<ObjectPool> pool, Ref<Transform> transform) {
    // Walks a copy of the children, because ReturnObject moves each one to another parent during
    // the loop. Unlike ClearPoolChildCount it takes direct children only, and destroys those the
    // pool didn't make.
    for (auto& child : List<Ref<Transform>>(transform->children())) pool->ReturnObject(child->object);
}
void Utilities::objectCopy(Ref<Object> target, Ref<Object> source) { CopyLikeMembers(&*target, target->type(), &*source, source->type()); }
void Utilities::ChangeTextColor(Ref<Text> text, int r, int g, int b, int a) {
    // Channels come as 0 to 255 and are scaled to 0 to 1, so 51 becomes 0.2. A missing text is
    // ignored.
    if (text) text->color({float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255});
}

// ---- times -----------------------------------------------------------------------------------------------------------------------

constexpr int Minute = 60, Hour = 60 * Minute, Day = 24 * Hour, Month = 30 * Day, Year = 360 * Day;

uint32_t Utilities::getCurrentTime() { return uint32_t(Time::wallMilliseconds() / 1000); }

std::string Utilities::FormatSeconds(int64_t seconds, const std::string& formatText) {
    // The subtraction is done in 64 bits, so a moment already past gives a negative number, and
    // the next line turns that into an empty text.
    const int64_t left = seconds - getCurrentTime();
    if (left < 1) return "";
    // Only the largest unit is shown, rounded down, and a unit applies only above its full length:
    // 90000 seconds left give 1 天, but exactly 86400 give 24 小时.
    if (left > Day) return Fill(formatText, left / Day, " 天");
    if (left > Hour) return Fill(formatText, left / Hour, " 小时");
    if (left > Minute) return Fill(formatText, left / Minute, " 分钟");
    return Fill(formatText, left, " 秒");
}
std::string Utilities::FormatSecondsToString(uint32_t sec) { return FormatMinuteToString(sec, true); }
std::string Utilities::FormatMinuteToString(uint32_t sec, bool isShowHour) {
    // Each unit is what the larger one leaves over: 3725 seconds are h = 1, m = 2, s = 5. That
    // reads "01:02:05" with the hour; without it, "1小时", the minutes being dropped. 125 seconds
    // without it give "02:05".
    const uint32_t h = sec / Hour, m = sec % Hour / Minute, s = sec % Minute;
    if (isShowHour) return Format("{:02}:{:02}:{:02}", h, m, s);
    return h > 0 ? Format("{}小时", h) : Format("{:02}:{:02}", m, s);
}
std::string Utilities::FormatSecondsToHours(uint32_t sec) {
    // The hours are left out below one hour, the minutes are not: 59 gives "0分钟59秒" and 3725 gives
    // "1小时2分钟5秒".
    return (sec < Hour ? "" : Format("{}小时", sec / Hour)) + Format("{}分钟{}秒", sec % Hour / Minute, sec % Minute);
}
int Utilities::getTimeSub(const std::string& sTime, const std::string& tTime) {
    const auto from = Date::Parse(sTime), to = Date::Parse(tTime);
    if (!from || !to) throw Error(Format("\"{}\" and \"{}\" are not two dates", sTime, tTime));
    // The order of the two dates doesn't matter, since the sign is dropped. Parts of a second are
    // cut off.
    return int(std::abs(from->localMilliseconds() - to->localMilliseconds()) / 1000);
}
std::string Utilities::getShortStringBySeconds(int64_t seconds) {
    // A moment in the future gives a negative age, passes every test below and ends as "刚刚", like
    // anything up to a minute old.
    const int64_t age = getCurrentTime() - seconds;
    auto text = [&](int unit, const char* called) { return Fill("<color=#F9A012>{0}</color>{1}", age / unit, called); };
    // Months count as 30 days and years as 360, so exactly 360 days still read as 12 months and
    // one second more as 1 year.
    if (age > Year) return text(Year, "年前");
    if (age > Month) return text(Month, "月前");
    if (age > Day) return text(Day, "天前");
    if (age > Hour) return text(Hour, "小时前");
    return age > Minute ? text(Minute, "分钟前") : "刚刚";
}

// ---- texts and numbers -----------------------------------------------------------------------------------------------------------

static bool IsOneOf(char c, std::string_view signs) { return signs.find(c) != signs.npos; }

// Eleven digits that begin as mobile numbers do; behind some beginnings anything may follow.
bool Utilities::IsPhoneNumberValid(const std::string& number) {
    // Counts the digits at the front. An empty text stops at the length test, before its first
    // character is read.
    const size_t digits = std::min(number.find_first_not_of("0123456789"), number.size());
    if (digits < 11 || number[0] != '1') return false;
    // With exactly eleven digits, any second digit but 9 will do. Longer texts need a listed
    // second and third digit: "13012345678x" passes, "13812345678x" doesn't.
    return (number.size() == 11 && number[1] != '9') || (IsOneOf(number[1], "34578") && IsOneOf(number[2], "01256"));
}
bool Utilities::IsUserNameValid(const std::string& label) {
    auto letter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    auto fits = [&](char c) { return letter(c) || IsOneOf(c, "0123456789._"); };
    // The length is tested first, so label[0] exists by the time it is read. Letters are ASCII
    // only.
    return label.size() >= 5 && label.size() <= 20 && letter(label[0]) && std::ranges::all_of(label, fits);
}

std::string Utilities::FormatMoneyCount(int point) {
    const float tenThousands = float(point) / 1e4f, hundredMillions = float(point) / 1e8f;
    // Negative amounts also end here and are written out in full.
    if (point <= 99'999) return std::to_string(point);
    if (point <= 999'999) return Fill("{0:##.##}万", tenThousands);
    if (point <= 9'999'999) return Fill("{0:###.#}万", tenThousands);
    // Whole-number division cuts off the rest here, so 12,345,678 gives 1234万, while the
    // neighbouring branches keep decimals.
    if (point <= 99'999'999) return Fill("{0:####}万", point / 10'000);
    if (point <= 999'999'999) return Fill("{0:#.###}亿", hundredMillions);
    // Above 2,099,999,999 the text is empty, so callers must be ready for that.
    return point <= 2'099'999'999 ? Fill("{0:##.##}亿", hundredMillions) : "";
}

float Utilities::DistanceInMeters(float latitude1, float longitude1, float latitude2, float longitude2) {
    constexpr float EarthsDiameter = 12745595;
    auto halfSine = [](float degrees) { return std::sin(degrees * DegToRad / 2); };
    const float up = halfSine(latitude2 - latitude1), across = halfSine(longitude2 - longitude1);
    // The haversine formula: a is the squared sine of half the angle between the two points, so
    // its arcsine times the diameter is the distance along the surface. One degree of latitude
    // comes to about 111.2 km.
    const float a = up * up + std::cos(latitude1 * DegToRad) * std::cos(latitude2 * DegToRad) * across * across;
    return std::asin(std::sqrt(a)) * EarthsDiameter;
}

int Utilities::GenerateRandomCode(int length) {
    int code = 0;
    // Nine digits at most keep the code within an int. Leading zeros vanish, so the digits 0, 4, 2
    // give 42, and a length of zero or less gives 0.
    for (int i = 0; i < std::min(length, 9); ++i) code = code * 10 + Random::Range(0, 10);
    return code;
}

}
