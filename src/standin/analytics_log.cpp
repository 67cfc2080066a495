#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "engine/record/json.h"
#include "kernel/analytics.h"

namespace game::standin {

/// Writes what analytics are told into a file beside the saved game, an event a line.
class AnalyticsLog final : public engine::Object, public IAnalyticsProvider {
    bool SendEvent(const IEvent& event) override {
        engine::Json line;
        if (const auto* design = dynamic_cast<const DesignEvent*>(&event)) {
            for (const std::string& category : design->Categories) line["event"].Add(category);
            line["event"].Add(design->Name);
            for (const auto& [name, text] : design->Parameters) line[name] = text;
        } else if (const auto* error = dynamic_cast<const ErrorEvent*>(&event)) {
            line["error"] = error->Name;
            line["message"] = error->Message;
        } else if (const auto* resource = dynamic_cast<const ResourceEvent*>(&event)) {
            line["resource"] = resource->ResourceType;
            line["amount"] = resource->ResourceAmount;
            line["item"] = resource->ItemId;
        } else if (dynamic_cast<const CompleteRegistrationEvent*>(&event)) {
            line["event"] = "registration";
        }
        return engine::AppendFile(engine::SaveFolder() / "analytics.txt", line.Write() + "\n");
    }
};

const engine::Installer installer("AnalyticsLogInstaller", [](engine::Container& container) {
    container.Bind<IAnalyticsProvider>().To<AnalyticsLog>();
});

} // namespace game::standin
