#include "engine/data/named-events.h"
#include "engine/core/begins-anew.h"

namespace engine::EventManager {

struct Named {
    Event<> listeners;
    Value data;
};
static std::map<std::string, Named> named;
static const BeginsAnew events(named);

Event<>& Listeners(const std::string& name) { return named[name].listeners; }
void EmitEvent(const std::string& name) { Listeners(name)(); }
void SetData(const std::string& name, Value data) { named[name].data = std::move(data); }
Value GetData(const std::string& name) { return named[name].data; }

}
