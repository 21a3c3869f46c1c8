// make_data_files ASSETS DATA: turns the tables in ASSETS/tables into the static data files below DATA, where the
// art and the game records must be already. Fails when a table names an item, a reward, an offer, a text, a scene
// or a file that is not there. assets/tables/README.md describes the tables.

#include "mirel2d/base/KeyValueFile.h"
#include "platform_common/data/DataRecords.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/anim/read/ArtReader.h"
#include "z4/file/Z4FileUtils.h"

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <span>
#include <sstream>
#include <string>
#include <vector>

namespace fs = std::filesystem;

namespace {

// The exception travels up to main, so the first fault ends the run. A place is a path, or a path
// and the number of the row's line, as in "items.txt:12: error: ...".
[[noreturn]] void refuse(const std::string& place, const std::string& reason) {
    throw std::runtime_error(place + ": error: " + reason);
}

/// The pieces between the separators, without the spaces around them.
std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    // Skipping spaces before each piece also reaches the end after a last separator, so "10%"
    // split at the percent sign gives just "10", and an empty text gives no pieces. An empty piece
    // in the middle is kept: "a,,b" gives three. For a piece of nothing but spaces, npos + 1 is 0
    // and all of it is erased.
    for (std::string piece; std::getline(stream >> std::ws, piece, separator);)
        pieces.push_back(piece.erase(piece.find_last_not_of(' ') + 1));
    return pieces;
}

/// What stands in one column of a row, or a piece of that. Empty for a dash.
struct Cell {
    std::string text;
    // Pieces inherit it from their cell, so a refusal of one piece still points at the row.
    std::string place;

    [[noreturn]] void refuse(const std::string& reason) const { ::refuse(place, '"' + text + "\" " + reason); }

    // An empty cell counts as 0, and apostrophes may group the digits: "1'250" is 1250. Negative
    // numbers and those too large for an int are refused.
    int number() const {
        std::string digits = text.empty() ? "0" : text;
        std::erase(digits, '\'');
        int value = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        // If every character was read, end points at the string's closing zero, which may be read.
        // Anything else there is left-over text, as in "12a".
        if (error != std::errc() || *end || value < 0)
            refuse("is no number");
        return value;
    }

    template <class Value>
    Value oneOf(const std::map<std::string, Value>& words) const {
        // An empty cell is refused as well, unless the map has an entry for the empty word. A dash
        // is therefore no answer in a yes or no column.
        if (!words.contains(text))
            refuse("is no word that this column knows");
        return words.at(text);
    }

    bool flag() const { return oneOf<bool>({{"yes", true}, {"no", false}}); }

    /// From `fewest` to `most` pieces; those that are left out are empty.
    std::vector<Cell> pieces(char separator, std::size_t fewest, std::size_t most) const {
        std::vector<Cell> cells;
        for (const std::string& piece : split(text, separator))
            cells.push_back({piece, place});
        if (cells.size() < fewest || cells.size() > most)
            refuse("has too few or too many parts");
        // Callers can index up to most - 1 without asking for the size. With at most two pieces,
        // "a" becomes "a" and an empty cell, and a dash becomes two empty cells.
        cells.resize(most, {"", place});
        return cells;
    }

    template <std::size_t Width>
    void storeIn(FixedUtf8<Width>& field) const {
        // A text as long as the field is refused too, because one byte must remain for the closing
        // zero. The copy writes no zero itself, so the field has to be zeroed beforehand, as the
        // records are by their empty braces.
        if (text.size() >= Width)
            refuse("is longer than its field");
        text.copy(field.bytes, Width);
    }
};

struct Row {
    std::map<std::string, std::string> cells;
    std::string place;

    // A dash becomes an empty text here, so the converters test for empty and never for the dash.
    // A column missing from the table is noticed only when a converter asks for it.
    Cell operator[](const std::string& column) const {
        if (!cells.contains(column))
            refuse(place, "there is no column \"" + column + '"');
        return {cells.at(column) == "-" ? "" : cells.at(column), place};
    }
};

std::vector<Row> readTable(const fs::path& path) {
    std::ifstream file(path);
    std::vector<std::string> columns;
    std::vector<Row> rows;
    int number = 0;
    for (std::string line; std::getline(file, line);) {
        // Comments and blank lines count too, so that a refusal names the right place.
        ++number;
        const std::vector<std::string> cells = split(line, '|');
        if (cells.empty() || cells[0].starts_with('#'))
            continue;
        // The first line that is neither blank nor a comment names the columns; later ones are
        // matched to it by position.
        if (columns.empty()) {
            columns = cells;
            continue;
        }
        Row& row = rows.emplace_back(Row{{}, path.string() + ':' + std::to_string(number)});
        // A blank last cell yields no piece in split, so the row comes out one short and is
        // refused. An empty value needs a dash.
        if (cells.size() != columns.size())
            refuse(row.place, "the row does not have the table's columns");
        for (std::size_t i = 0; i < cells.size(); ++i)
            row.cells[columns[i]] = cells[i];
    }
    // A file that cannot be opened gives no lines and so ends here as well.
    if (rows.empty())
        refuse(path.string(), "the game refuses a table without rows");
    return rows;
}

/// The ids that one table has defined, each with the number of rows of another that belong to it.
struct Ids {
    std::string noun;
    // Keyed by the number and not by its spelling, so 1000 and 1'000 are the same id.
    std::map<int, int> members = {};

    // The id starts with no members. Since it is entered before the rest of its row is read, the
    // size of the map right after this call is the row's position, counted from 1.
    int define(const Cell& id) {
        if (!members.emplace(id.number(), 0).second)
            id.refuse("is defined twice");
        return id.number();
    }

    int named(const Cell& id) const {
        if (!members.contains(id.number()))
            id.refuse("is no " + noun);
        return id.number();
    }

    /// The place of a new member.
    int join(const Cell& id) { return members[named(id)]++; }
};

// Turns each row into one or two fixed-size records and collects their bytes in memory, by file
// name. The converters check every name against the ids of earlier tables, the texts, the art or
// the game records, and throw through refuse. Only when all tables have passed does run write the
// files, so a faulty table leaves the old data as it was.
class Maker {
public:
    Maker(const fs::path& assets, const fs::path& data) : m_tables(assets / "tables"), m_data(data) {
        // The art and the game records are looked up by names relative to this folder, so it must
        // be added before any row is converted.
        Z4FileUtils::AddSearchPath(data.string());
        for (const fs::path& file : fs::directory_iterator(assets / "texts"))
            m_texts.merge(mirel2d::KeyValueFile::read(file));
    }

    /// A table comes after those whose ids it names. Nothing is written unless all are sound.
    void run() {
        // The order matters: rewards name items, offers name rewards, and premium offers and bet
        // items name offers. Moving a table ahead of one it depends on makes its ids unknown.
        const std::pair<const char*, void (Maker::*)(const Row&)> tables[] = {
            {"items", &Maker::item},
            {"rewards", &Maker::reward},
            {"offers", &Maker::offer},
            {"premium_offers", &Maker::premiumOffer},
            {"boards", &Maker::board},
            {"bet_items", &Maker::betItem},
            {"nine_rank_rewards", &Maker::nineRankReward},
            {"gold_rank_rewards", &Maker::goldRankReward},
            {"betting_rank_rewards", &Maker::bettingRankReward},
            {"options", &Maker::option},
            {"problem_groups", &Maker::problemGroup},
            {"problems", &Maker::problem},
            {"courses", &Maker::course},
            {"lessons", &Maker::lesson},
        };
        for (const auto& [name, convert] : tables) {
            for (const Row& row : readTable(m_tables / (std::string(name) + ".txt")))
                (this->*convert)(row);
        }
        for (const auto& [name, bytes] : m_files) {
            fs::create_directories((m_data / name).parent_path());
            // The flush brings out a failed write while the stream can still be tested; left to
            // the destructor, the failure would be lost. A failure here can leave the files before
            // it already replaced.
            if (!(std::ofstream(m_data / name, std::ios::binary) << bytes << std::flush))
                refuse(m_data / name, "cannot be written");
        }
    }

private:
    template <class Record>
    void add(const Record& record) {
        // The file holds the structs just as they lie in memory, one after another in row order.
        // Any change to a record's fields or their order changes the file, and whatever reads it
        // needs the same layout.
        m_files[Record::kFile].append(reinterpret_cast<const char*>(&record), sizeof record);
    }

    // What is stored is the id, not the text it stands for. An empty id passes and leaves the
    // field empty, which lets optional lines be omitted.
    void text(const Cell& id, auto& field) const {
        if (!id.text.empty() && !m_texts.contains(id.text))
            id.refuse("is in no file of assets/texts");
        id.storeIn(field);
    }

    void gameRecord(const Cell& name, auto& field) const {
        // The field receives the whole path, such as "sgf/first.sgf" for "first", and that whole
        // path must fit in it.
        const Cell path{"sgf/" + name.text + ".sgf", name.place};
        if (!Z4FileUtils::IsFileExist(path.text))
            path.refuse("is not in assets");
        path.storeIn(field);
    }

    /// "goods:gold" is the scene or multi-scene "gold" of "spr/goods.z4spr".
    void scene(const Cell& cell, auto& fileField, auto& sceneField) {
        // A dash leaves both fields empty, so the icon or picture is optional as far as this
        // method is concerned.
        if (cell.text.empty())
            return;
        std::vector<Cell> names = cell.pieces(':', 2, 2);
        names[0].text = "spr/" + names[0].text + ".z4spr";
        // The reference points into the cache, so each file is read once however many rows use it.
        // A failed read leaves it null, which the check below refuses.
        Z4Ptr<Z4Sprite>& art = m_art[names[0].text];
        if (!art)
            art = z4ReadArtFile(names[0].text);
        const char* name = names[1].text.c_str();
        const Z4XSprAni* scenes = art ? art->GetXSprAni() : nullptr;
        // A negative index means that there is no such scene. The name may belong to either kind,
        // and the record does not tell which.
        if (!scenes || (scenes->GetScene(name) < 0 && scenes->GetMScene(name) < 0))
            cell.refuse("is not in the art");
        names[0].storeIn(fileField);
        names[1].storeIn(sceneField);
    }

    /// The name, the description and the icon of a problem group or a course.
    void heading(const Row& row, auto& record) {
        text(row["name"], record.nameId);
        text(row["description"], record.descriptionId);
        scene(row["icon"], record.iconFile, record.iconScene);
        record.shown = row["shown"].flag();
    }

    void item(const Row& row) {
        ZURIV_ITEM_DATA item{};
        ZURIV_ITEM_MOBILE_DATA detail{};
        // Both records carry the same id, which ties the two files together.
        item.id = detail.id = m_items.define(row["id"]);
        item.kind = row["kind"].oneOf<ItemKind>({{"diamonds", kItemDiamond},
                                                 {"gold", kItemGold},
                                                 {"bet", kItemBetPlus},
                                                 {"board", kItemBoard},
                                                 {"silver premium", kItemPremiumSilver},
                                                 {"gold premium", kItemPremiumGold},
                                                 {"counted", kItemCounted},
                                                 {"timed", kItemTimed}});
        // The id has just been defined, so the first row gets 1.
        detail.order = static_cast<int>(m_items.members.size());
        text(row["name"], detail.nameId);
        scene(row["icon"], detail.iconFile, detail.iconScene);
        add(item);
        add(detail);
    }

    void reward(const Row& row) {
        ZURIV_REWARD_DATA reward{};
        ZURIV_REWARD_MOBILE_DATA detail{};
        reward.id = detail.id = m_rewards.define(row["id"]);
        // The items set the length that the other lists must have.
        const auto count = split(row["items"].text, ',').size();
        // Stores a list as text with commas, without spaces or apostrophes: "1'000, 2" becomes
        // "1000,2". A dash stands for one zero per item, so with two items it is stored as "0,0";
        // any other list must be as long as the items.
        const auto numbers = [&](const char* column, auto& field) {
            Cell list{"", row.place};
            for (const Cell& piece : row[column].pieces(',', row[column].text.empty() ? 0 : count, count))
                list.text += (list.text.empty() ? "" : ",") + std::to_string(piece.number());
            list.storeIn(field);
        };
        // A row without items is refused here, because at least one piece is required while the
        // count is 0.
        for (const Cell& id : row["items"].pieces(',', 1, count))
            m_items.named(id);
        numbers("items", reward.itemIds);
        numbers("counts", reward.counts);
        numbers("days", reward.days);
        text(row["name"], detail.nameId);
        scene(row["icon"], detail.iconFile, detail.iconScene);
        add(reward);
        add(detail);
    }

    void offer(const Row& row) {
        ZURIV_SHOP_DATA offer{};
        ZURIV_SHOP_MOBILE_DATA detail{};
        offer.id = detail.id = m_offers.define(row["id"]);
        offer.rewardId = m_rewards.named(row["reward"]);
        // The amount and the currency stand in one cell, as in "1'250 gold". Extra spaces between
        // them do no harm, since split skips them.
        const std::vector<Cell> price = row["price"].pieces(' ', 2, 2);
        offer.price = price[0].number();
        offer.currency = price[1].oneOf<GoodsPayType>({{"gold", kPaidInGold}, {"diamonds", kPaidInDiamonds}});
        // Built from the id as it is written in the table, so id 12 gives "offer_12". Going
        // through a Cell gives it the same length check as the other texts.
        Cell{"offer_" + row["id"].text, row.place}.storeIn(offer.code);
        detail.order = static_cast<int>(m_offers.members.size());
        row["category"].storeIn(detail.category);
        text(row["name"], detail.nameId);
        text(row["name"], detail.questionNameId);
        const std::vector<Cell> lines = row["description"].pieces(',', 0, 2);
        text(lines[0], detail.description1Id);
        text(lines[1], detail.description2Id);
        scene(row["icon"], detail.iconFile, detail.iconScene);
        add(offer);
        add(detail);
    }

    void premiumOffer(const Row& row) {
        ZURIV_PREMIUM_SHOP_DATA offer{};
        offer.id = m_premiumOffers.define(row["id"]);
        offer.kind = row["kind"].oneOf<int>({{"silver", 1}, {"gold", 2}});
        const std::vector<Cell> buttons = row["offers"].pieces(',', 2, 2);
        offer.shopIds[0] = m_offers.named(buttons[0]);
        offer.shopIds[1] = m_offers.named(buttons[1]);
        // The scene is looked up in the art as usual, but only its name goes into the record; the
        // file name is dropped.
        FixedUtf8<64> shopFile{}; // the shop knows it
        scene(row["row"], shopFile, offer.rowScene);
        scene(row["icon"], offer.iconFile, offer.iconScene);
        // The list is filled up to the size of the array, so the loop sets every description and
        // the omitted ones stay empty.
        const std::vector<Cell> lines = row["description"].pieces(',', 0, std::size(offer.descriptionIds));
        for (std::size_t i = 0; i < lines.size(); ++i)
            text(lines[i], offer.descriptionIds[i]);
        add(offer);
    }

    void board(const Row& row) {
        ZURIVBOARD_DATA board{};
        board.id = m_boards.define(row["id"]);
        // A board is paid exactly when its row names an item. Otherwise the item code is 0 and no
        // id is looked up.
        board.paid = !row["item"].text.empty();
        board.itemCode = board.paid ? m_items.named(row["item"]) : 0;
        scene(row["picture"], board.file, board.scene);
        // Only a check: the picture "boards:oak" also needs a scene "oak_9" in the same file. The
        // record it fills is thrown away. A dash for the picture is refused here too, because "_9"
        // alone has no file part.
        ZURIVBOARD_DATA small{};
        scene({row["picture"].text + "_9", row.place}, small.file, small.scene);
        scene(row["row"], board.rowFile, board.rowScene);
        add(board);
    }

    void betItem(const Row& row) {
        add(ZURIVBETITEM_DATA{m_items.named(row["item"]), m_offers.named(row["offer"])});
    }

    /// "10" for the first ten, "10%" for the best tenth.
    static RankBound ranks(const Row& row) {
        const Cell bound = row["ranks"];
        // Splitting at the percent sign gives "10" for both "10" and "10%", so the number is read
        // the same way, while "10%5" has two parts and is refused.
        return {0, bound.text.ends_with('%') ? RankBound::kPercent : 0, bound.pieces('%', 1, 1)[0].number()};
    }

    void nineRankReward(const Row& row) { add(NINE_MONTH_REWARD_DATA{ranks(row), m_rewards.named(row["reward"])}); }

    void goldRankReward(const Row& row) {
        // A dash reads as 0 and is refused as well.
        if (row["divisor"].number() == 0)
            row["divisor"].refuse("cannot divide");
        add(GoldRankRewardData{ranks(row), row["divisor"].number(), row["diamonds"].number()});
    }

    void bettingRankReward(const Row& row) {
        add(BettingWinnerRewardData{ranks(row), row["factor"].number(), row["diamonds"].number()});
    }

    void option(const Row& row) { add(OptionData{row["key"].number(), row["value"].number()}); }

    void problemGroup(const Row& row) {
        MYOSULIST_DATA group{};
        group.id = m_problemGroups.define(row["id"]);
        heading(row, group);
        add(group);
    }

    void problem(const Row& row) {
        MYOSU_DATA problem{};
        problem.groupId = row["group"].number();
        // Counts the problems of each group from 0 in row order, so moving a row renumbers the
        // ones it passes. An unknown group is refused in here.
        problem.number = m_problemGroups.join(row["group"]);
        text(row["label"], problem.numberId);
        text(row["title"], problem.titleId);
        text(row["line 1"], problem.info1Id);
        text(row["line 2"], problem.info2Id);
        gameRecord(row["sgf"], problem.sgfFile);
        add(problem);
    }

    void course(const Row& row) {
        STUDYLIST_DATA course{};
        course.id = m_courses.define(row["id"]);
        course.price = row["price"].number();
        heading(row, course);
        add(course);
    }

    void lesson(const Row& row) {
        STUDY_DATA lesson{};
        lesson.courseId = row["course"].number();
        // Numbered within the course from 0, like the problems of a group.
        lesson.number = m_courses.join(row["course"]);
        lesson.colour = row["quiz"].flag();
        text(row["label"], lesson.numberId);
        text(row["name"], lesson.nameId);
        gameRecord(row["sgf"], lesson.sgfFile);
        add(lesson);
    }

    fs::path m_tables;
    fs::path m_data;
    mirel2d::KeyValueFile::Entries m_texts;
    std::map<std::string, Z4Ptr<Z4Sprite>> m_art;
    // The finished bytes of each data file, by its path below the data folder. Nothing reaches the
    // disk before run has converted the last row.
    std::map<std::string, std::string> m_files;
    // The noun completes the message for an unknown id, as in "is no reward".
    Ids m_items{"item"}, m_rewards{"reward"}, m_offers{"offer"}, m_premiumOffers{"premium offer"},
        m_boards{"board"}, m_problemGroups{"problem group"}, m_courses{"course"};
};

} // namespace

// Returns 2 for a wrong call and 1 for a refusal. Errors of std::filesystem, such as a missing
// texts folder, derive from runtime_error and end in the same handler.
int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fputs("usage: make_data_files ASSETS DATA\n", stderr);
        return 2;
    }
    Maker(argv[1], fs::absolute(argv[2])).run();
} catch (const std::runtime_error& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
