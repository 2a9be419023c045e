#pragma once
#include "engine/core/callback.h"

namespace engine {

enum class Platform { Android, IPhone, Windows, Mac, Linux };
// Scripts and tables compare the numbers.
enum class Language {
    Afrikaans,
    Arabic,
    Basque,
    Belarusian,
    Bulgarian,
    Catalan,
    Chinese,
    Czech,
    Danish,
    Dutch,
    English,
    Estonian,
    Faroese,
    Finnish,
    French,
    German,
    Greek,
    Hebrew,
    Hungarian,
    Icelandic,
    Indonesian,
    Italian,
    Japanese,
    Korean,
    Latvian,
    Lithuanian,
    Norwegian,
    Polish,
    Portuguese,
    Romanian,
    Russian,
    SerboCroatian,
    Slovak,
    Slovenian,
    Spanish,
    Swedish,
    Thai,
    Turkish,
    Ukrainian,
    Vietnamese,
    ChineseSimplified,
    ChineseTraditional,
    Unknown
};
enum class Reachability { None, Mobile, LocalArea };
enum class BatteryState { Unknown, Charging, Discharging, NotCharging, Full };

namespace App {

Platform platform();  // what the game is told; Android unless set
void platform(Platform p);
const std::string& version();  // "1.2.3"
const std::string& packageId();
const std::string& productName();
void Describe(const std::string& version, const std::string& packageId, const std::string& productName);

const std::string& persistentPath();  // writable, exists, without a trailing separator
void persistentPath(const std::string& folder);
const std::string& packagePath();  // the app's own read-only files
void packagePath(const std::string& folder);
const std::string& dataPath();  // on a phone the package file itself
void dataPath(const std::string& path);

void Focus(bool on);                           // its window is in front, or not: tells the components, once
void Pause(bool paused);                       // the app leaves the screen, or comes back: the same
void OpenAddress(const std::string& address);  // the system's browser; tests read openedAddress
const std::string& openedAddress();
bool neverSleep();
void neverSleep(bool on);
extern Event<> onLowMemory;
extern Event<> onLeft;  // after the components: an app that has left the screen may be ended without notice

}

namespace Device {

Language language();        // the system's, from its locale
void language(Language l);  // for tests and the player's choice
std::string model();
void model(const std::string& name);
std::string osText();  // "Android OS 11 / API-30 (…)"
std::string id();      // stable for one installation
int memoryMegabytes();
void memoryMegabytes(int size);  // to try a smaller device
int processorCount();
std::string processorText();
Reachability reachability();
void reachability(Reachability r);
float battery();  // 0 to 1, −1 when unknown
BatteryState batteryState();
std::string clipboard();
void clipboard(const std::string& text);

}
}
