#include "kit/prizes/statistics.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "kit/buildings/building_records.h"
#include "kit/services/service_section.h"

namespace game::kit {

void StatisticsSystem::AddProgress(const std::string& statisticId, int amount) {
    StatisticsDynamicModel* statistic = _data->GetStatistic(statisticId);
    if (!statistic)
        throw std::invalid_argument("No statistic found with id " + statisticId +
                                    ". Make sure it's being created by the server and loaded in the game dynamic "
                                    "model during login/register.");
    if (amount > 0) statistic->int_value = ClampToInt(int64_t{statistic->int_value} + amount);
}

int StatisticsSystem::GetProgressValue(std::string_view statisticId, int defaultvalue) const {
    const StatisticsDynamicModel* statistic = _data->GetStatistic(statisticId);
    return statistic ? statistic->int_value : defaultvalue;
}

std::string StatisticsSystem::GetProgressMessage(std::string_view statisticId, const std::string& defaultvalue) const {
    const StatisticsDynamicModel* statistic = _data->GetStatistic(statisticId);
    return statistic ? statistic->string_value.value_or("") : defaultvalue;
}

namespace {

class StatisticsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace GameEditorUI;
        _id = TextField("Statistic", _id);
        _amount = IntField("Amount", _amount);
        if (Button("Count")) Count();
        for (const std::string& key : _settings->keys)
            Label(fmt::format("{}: {} {}", key, _statistics->GetProgressValue(key, 0),
                              _statistics->GetProgressMessage(key, "")));
    }

private:
    void Count() {
        try {
            _statistics->AddProgress(_id, _amount);
            answer =
                fmt::format("{}: {} until the server tells its own number", _id, _statistics->GetProgressValue(_id, 0));
        } catch (const std::invalid_argument& error) {
            answer = error.what();
        }
    }

    engine::Injected<StatisticsSystem> _statistics;
    engine::Injected<StatisticsSettings> _settings;
    std::string _id = "wins";
    int _amount = 1;
};

} // namespace

const engine::Installer statistics("DIStatisticsSystemInstaller", [](engine::Container& container) {
    container.Bind<StatisticsSettings>().To<StatisticsSettings>();
    container.Bind<IStatisticsProvider>().To<StatisticsSystem>();
    container.Bind<engine::Each<ServiceSection>>().To<StatisticsSection>("Statistics");
});

} // namespace game::kit
