#pragma once
#include "engine/core/scene.h"
#include "engine/ui/input.h"
#include <deque>

namespace tq {
using namespace engine;

// The active objects with this name, with a path that ends so, or with a component of this class; "Coin#2" is the second of them.
List<Ref<Transform>> ObjectsCalled(std::string name);
// Where it is seen, in parts of the screen from the lower left corner. None: behind the camera, or there is no camera.
std::optional<Vector2> PlaceOnScreen(Ref<Transform> object);

// A recorded finger, or two, from a touch file; docs/writing-a-game.md tells its lines.
class Finger {
public:
    List<std::string> expected;  // the "Finish" that it must bring; several for a game that repeats it
    std::optional<int> seed;     // where chance decides
    int hand = 0;                // whose it is: several may be on the screen at once
    bool awaits = true;          // not once the game has its result: nothing may come any more

    Finger() = default;
    Finger(const std::string& text, const std::string& file);  // throws Error with the number of a bad line
    void Move(double time);                                    // does what is due by then; call it before each frame
    double end() const { return std::max(tracks_[0].end, tracks_[1].end) + waited_; }
    bool done() const { return tracks_[0].gestures.empty() && tracks_[1].gestures.empty(); }

private:
    struct Place {
        enum { OnScreen, InWorld, Named, Relative, Pixels } kind = OnScreen;
        Vector3 at;
        std::string name;
    };
    struct Leg {  // a straight piece of a drag
        Place to;
        double seconds = 0;
    };
    struct Gesture {
        int line = 0;
        double time = 0;
        Place place;
        std::vector<Leg> legs;           // between pressing and lifting
        std::optional<TouchPhase> only;  // or just this event
        bool awaits = false;             // or no touch: the time stands until the place is seen
    };
    struct Track {  // what one finger does, and how far it has come
        std::deque<Gesture> gestures;
        double end = 0;
        bool down = false;
        size_t leg = 0;
        double legBegan = 0;
        Vector2 from, to, at;
        Ref<Transform> followed;
    };
    class Line;

    void Read(Line& line);
    bool Perform(int finger, double time);  // the first gesture; true: it is over
    std::optional<Vector2> Aim(Track& track, const Place& place) const;

    std::string file_;
    Track tracks_[2];
    double waited_ = 0, awaiting_ = 0;  // seconds in all, and at the present line
};

}
