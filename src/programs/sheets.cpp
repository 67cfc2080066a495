// Prints the game data of a spreadsheet as JSON. It reads what a spreadsheet service answers, not the file itself:
//     sheets lotteries DOCUMENT [PRIZES CATEGORIES]      what chests are drawn from; sheets 1 and 2 if none are named
//     sheets table DOCUMENT SHEET                        the rows of any sheet by their keys
// Documents are those saved in data/kit/sheets; another folder, or the address of the service that has them, may follow
// as `from http://sheets.example`. 0 if all could be read.

#include <cstdio>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "kit/prizes/sheets.h"

using namespace game::kit;

int main(int argc, char** argv) {
    std::vector<std::string> words(argv + 1, argv + argc);
    SheetSource source = SavedSheets(engine::DataFolder() / "kit/sheets");
    if (words.size() > 2 && words[words.size() - 2] == "from") {
        const std::string& place = words.back();
        source = place.starts_with("http") ? PublishedSheets(place) : SavedSheets(place);
        words.resize(words.size() - 2);
    }
    const auto sheet = [&words](size_t at) {
        const auto number = engine::ParseNumber<int>(words[at]);
        return number ? *number : throw std::invalid_argument(words[at] + " isn't the number of a sheet");
    };
    engine::Clock::The().FollowSystem();
    bool isWhole = true;
    engine::log::Listen([&isWhole](engine::LogLevel level, std::string_view) {
        if (level == engine::LogLevel::Error) isWhole = false;
    });
    engine::Guarded("sheets", [&] {
        std::string data;
        if (words.size() == 2 && words[0] == "lotteries")
            data = GachaParser::ParseExcelToJsonString(source, words[1]);
        else if (words.size() == 4 && words[0] == "lotteries")
            data = GachaParser::ParseExcelToJsonString(source, words[1], sheet(2), sheet(3));
        else if (words.size() == 3 && words[0] == "table")
            data = GenericParser::ParseSheetToString(source, words[1], sheet(2));
        else {
            isWhole = false;
            std::fputs(
                "usage: sheets lotteries DOCUMENT [PRIZES CATEGORIES] [from PLACE]\n"
                "       sheets table DOCUMENT SHEET [from PLACE]\n"
                "A document is a folder with what a spreadsheet service answers for each sheet, 1.json, 2.json …\n",
                stderr);
            return;
        }
        std::puts(data.c_str());
    });
    return isWhole ? 0 : 1;
}
