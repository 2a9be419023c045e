#include "minigames/host/Finger.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/canvas.h"
#include <iomanip>
#include <sstream>

namespace tq {

constexpr double TapSeconds = 0.05, LegSeconds = 0.25, LongestAwait = 30, LongestFile = 3600;
constexpr double Slack = 1e-3;  // frame times don't add up exactly

// ---- objects on the screen -------------------------------------------------------------------------------------------------------

static bool PathEndsWith(Ref<Transform> t, const List<std::string>& names) {
    for (auto name = names.rbegin(); name != names.rend(); ++name, t = t->parent())
        if (!t || (t->name() != *name && t->name() != *name + "(Clone)")) return false;
    return true;
}

List<Ref<Transform>> ObjectsCalled(std::string name) {
    const size_t mark = name.rfind('#');
    const auto wanted = mark == name.npos ? std::nullopt : ToInteger(name.substr(mark + 1));
    if (wanted) name.resize(mark);
    const auto names = Split(name, "/");
    const Class* c = name.find('.') == name.npos ? nullptr : FindClass(name);
    List<Ref<Transform>> found;
    int count = 0;
    for (auto& t : FindAllComponents<Transform>())
        if ((c ? bool(t->object->GetComponent(*c)) : PathEndsWith(t, names)) && (!wanted || ++count == *wanted)) found.Add(t);
    return found;
}

static Vector2 ScreenParts(Vector2 pixels) { return {pixels.x / float(Screen::width), pixels.y / float(Screen::height)}; }
static bool IsOnScreen(Vector2 place) { return place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1; }

static std::optional<Vector2> SeenAt(Vector3 world, int layers) {
    auto cameras = Camera::allCameras();
    cameras.insert(cameras.begin(), Camera::main());
    for (auto& camera : cameras)
        if (camera && !camera->targetTexture && camera->cullingMask & layers) {
            const Vector3 seen = camera->WorldToScreenPoint(world);
            if (seen.z >= 0) return ScreenParts({seen.x, seen.y});
        }
    return {};
}

std::optional<Vector2> PlaceOnScreen(Ref<Transform> object) {
    auto canvas = Canvas::Of(object);
    auto rect = As<RectTransform>(object);
    const Vector3 middle = canvas && rect ? rect->TransformPoint(rect->rect().center()) : object->position();
    if (!canvas || canvas->rootCanvas()->renderMode() == RenderMode::World) return SeenAt(middle, 1 << object->object->layer);
    return ScreenParts(UiGeometry::WorldToScreenPoint(canvas->eventCamera(), middle));
}

// ---- reading ---------------------------------------------------------------------------------------------------------------------

// The words of one line, taken from the left.
class Finger::Line {
public:
    const int number;

    Line(const std::string& text, const std::string& file, int number) : number(number), file_(file) {
        std::istringstream stream(text);
        for (std::string word; stream >> std::quoted(word) && !word.starts_with('#');) words_.push_back(word);
    }
    [[noreturn]] void Refuse(const std::string& why) const { throw Error(Format("{}:{}: {}", file_, number, why)); }

    bool empty() const { return words_.empty(); }
    std::string next() const { return empty() ? "" : words_.front(); }
    bool atNumber() const { return bool(ToNumber(next())); }
    bool Take(std::string_view word) {
        if (next() != word) return false;
        words_.pop_front();
        return true;
    }
    std::string Word(const std::string& what) {
        if (empty()) Refuse(what + " is expected");
        const std::string word = next();
        words_.pop_front();
        return word;
    }
    double Number(const std::string& what, double least, double most) {
        const std::string word = Word(what);
        const auto value = ToNumber(word.substr(word.starts_with('+')));
        if (!value || !(*value >= least && *value <= most)) Refuse(Format("{} from {} to {} is expected, not {}", what, least, most, word));
        return *value;
    }
    double Seconds() { return Number("a time", 0, LongestFile); }

    Place Numbers(decltype(Place::kind) kind, double least, double most) {
        Place place{kind};
        for (int i = 0; i < (kind == Place::InWorld ? 3 : 2); ++i) place.at[i] = float(Number("a place", least, most));
        return place;
    }
    Place Where() {
        if (atNumber()) return Numbers(Place::OnScreen, 0, 1);
        if (Take("world")) return Numbers(Place::InWorld, -1e5, 1e5);
        return {Place::Named, {}, Word("a place")};
    }
    std::vector<Leg> Legs() {
        std::vector<Leg> legs;
        for (size_t timed = 0;;)  // the legs before this one have their time
            if (Take("to")) legs.push_back({Where(), LegSeconds});
            else if (Take("by"))
                legs.push_back({Take("pixels") ? Numbers(Place::Pixels, -1e4, 1e4) : Numbers(Place::Relative, -1, 1), LegSeconds});
            else if (Take("hold")) {
                legs.push_back({{Place::Relative}, Seconds()});
                timed = legs.size();
            } else if (timed < legs.size() && Take("in"))
                for (double each = Seconds() / double(legs.size() - timed); timed < legs.size();) legs[timed++].seconds = each;
            else return legs;
    }

private:
    const std::string& file_;
    std::deque<std::string> words_;
};

Finger::Finger(const std::string& text, const std::string& file) : file_(file) {
    for (int number = 0; auto& words : Split(text, "\n")) {
        Line line(words, file, ++number);
        if (line.Take("expect")) {
            expected.Add(line.Word("a message"));
            while (!line.empty()) expected.back() += " " + line.Word("");
        } else if (line.Take("seed")) seed = int(line.Number("a seed", INT32_MIN, INT32_MAX));
        else if (!line.empty()) Read(line);
        if (!line.empty()) line.Refuse(Format("\"{}\" is not expected here", line.next()));
    }
}

void Finger::Read(Line& line) {
    const bool relative = line.next().starts_with('+');
    Gesture g{.line = line.number, .time = line.Seconds()};
    Track& track = tracks_[line.Take("second")];
    if (relative) g.time += track.end;
    if (g.time < track.end - Slack) line.Refuse(Format("the time runs backwards: this finger is busy until {:.2f}", track.end));

    if (line.Take("tap")) {
        g.place = line.Where();
        g.legs = {{{Place::Relative}, line.Take("hold") ? line.Seconds() : TapSeconds}};
    } else if (line.Take("drag")) {
        g.place = line.Where();
        g.legs = line.Legs();
        if (g.legs.empty()) line.Refuse("\"to\" or \"by\" is expected");
    } else if (line.Take("await")) {
        g.place = line.Where();
        g.awaits = true;
    } else {
        if (line.atNumber()) {
            g.place = line.Where();
            if (line.Take("down")) g.only = TouchPhase::Began;
            else if (line.Take("move")) g.only = TouchPhase::Moved;
            else if (line.Take("up")) g.only = TouchPhase::Ended;
        }
        if (!g.only) line.Refuse("\"tap\", \"drag\", \"await\", or x y and \"down\", \"move\" or \"up\" is expected");
    }

    double length = 0, every = 0;
    for (auto& leg : g.legs) length += leg.seconds;
    const int times = line.Take("times") ? int(line.Number("a count", 1, 1000)) : 1;
    if (times > 1) every = line.Take("every") ? line.Number("a time", length, LongestFile) : length + TapSeconds;
    for (int i = 0; i < times; ++i, g.time += every) {
        track.gestures.push_back(g);
        track.end = g.time + length;
    }
}

// ---- playing ---------------------------------------------------------------------------------------------------------------------

// None: it isn't on the screen. Of several objects the first one that is.
std::optional<Vector2> Finger::Aim(Track& track, const Place& place) const {
    track.followed = nullptr;
    const Vector2 flat(place.at.x, place.at.y);
    const auto moved = [&](Vector2 by) { return Vector2(Clamp01(track.at.x + by.x), Clamp01(track.at.y + by.y)); };
    switch (place.kind) {
    case Place::OnScreen: return flat;
    case Place::Relative: return moved(flat);
    case Place::Pixels: return moved(ScreenParts(flat));
    case Place::InWorld:
        if (auto seen = SeenAt(place.at, -1); seen && IsOnScreen(*seen)) return seen;
        break;
    case Place::Named:
        for (auto& object : ObjectsCalled(place.name))
            if (auto seen = PlaceOnScreen(object); seen && IsOnScreen(*seen)) {
                track.followed = object;
                return seen;
            }
    }
    return {};
}

bool Finger::Perform(int finger, double time) {
    Track& t = tracks_[finger];
    const Gesture& g = t.gestures.front();
    auto feed = [&](TouchPhase phase, Vector2 place) {
        t.at = place;
        Input::FeedTouch(2 * hand + finger, phase, {place.x * float(Screen::width), place.y * float(Screen::height)});
    };
    auto aim = [&](const Place& place) {
        auto found = Aim(t, place);
        if (!found) LogWarning(Format("{}:{}: {} is not on the screen", file_, g.line, place.name.empty() ? "the place" : place.name));
        return found;
    };
    auto beginLeg = [&] {
        t.from = t.at;
        if (t.leg < g.legs.size()) t.to = aim(g.legs[t.leg].to).value_or(t.at);
    };

    if (g.awaits) {
        awaiting_ += time - g.time;
        waited_ += time - g.time;
        if (awaits && awaiting_ < LongestAwait && !Aim(t, g.place)) return false;
        awaiting_ = 0;
        if (awaits) aim(g.place);
        return true;
    }
    if (!t.down) {
        const auto place = aim(g.place);
        if (place) feed(g.only.value_or(TouchPhase::Began), *place);
        if (!place || g.only) return true;
        t.down = true;
        t.leg = 0;
        t.legBegan = g.time;
        beginLeg();
        return false;
    }
    if (t.leg == g.legs.size()) {  // a frame after its arrival, so that a game sees it there
        t.down = false;
        feed(TouchPhase::Ended, t.at);
        return true;
    }

    if (auto seen = t.followed ? PlaceOnScreen(t.followed) : std::nullopt; seen && IsOnScreen(*seen)) t.to = *seen;
    const Vector2 before = t.at;
    const double seconds = g.legs[t.leg].seconds;
    if (time - t.legBegan < seconds - Slack) t.at = Vector2::Lerp(t.from, t.to, float((time - t.legBegan) / seconds));
    else do {  // each corner is touched, unless its leg is shorter than a frame
            t.at = t.to;
            t.legBegan += g.legs[t.leg++].seconds;
            beginLeg();
        } while (t.leg < g.legs.size() && time - t.legBegan >= g.legs[t.leg].seconds - Slack);
    if (t.at.x != before.x || t.at.y != before.y) feed(TouchPhase::Moved, t.at);
    return false;
}

void Finger::Move(double time) {
    for (int finger : {0, 1}) {
        auto& gestures = tracks_[finger].gestures;
        while (!gestures.empty() && gestures.front().time <= time - waited_ + Slack / 10 && Perform(finger, time - waited_))
            gestures.pop_front();
    }
}

}
