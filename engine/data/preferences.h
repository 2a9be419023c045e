#pragma once
#include <string>
#include <string_view>

// Small values that outlive the app, one store for all games. What is written reads back at once and lies on disk about a second
// later; the app waits for that only when it is paused or quits. Any thread may call all but `Flush`.
namespace engine::Preferences {

int GetInt(std::string_view key, int otherwise = 0);  // `otherwise` also for a value of another kind
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetText(std::string_view key, std::string_view otherwise = "");
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetText(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);
void DeleteAll();
void FlushSoon();  // at the end of this frame, which doesn't wait for it
void Flush();      // waits until all is on disk

}
