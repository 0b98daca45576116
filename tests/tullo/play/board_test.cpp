/*
 * Supplies what the board tests share: a small package written for the purpose, a host that
 * records what the game asks of it, and ways to start, play and resume a game. SetUp() writes the
 * files, selects a mode and shows a scene; start() then adds a level and creates the controller
 * with a fake view. Bottles are texts again, bottom first, with capitals for hidden units, and
 * levelText() and unitsOf() translate between them and the game. For a complete game findWin()
 * plans the pours and playToWin() carries them out.
 */
#include "tests/tullo/play/board_test.h"

namespace tullo {

// The position in the list serves as the id, and the bottles stand in four columns: number 5 gets
// group 1, x 200 and y 500. A bottle without a colour of its own is written with -1.
std::string levelText(const Bottles& bottles)
{
    std::string text;
    int index = 0;
    for (const Bottle& bottle : bottles) {
        std::string units;
        for (char unit : bottle.units)
            units += fmt::format(R"({}{{"BIM": {{"CI": {}, "V": true, "Id": {}}}}})", units.empty() ? "" : ", ",
                std::tolower(unit) - 'a', std::isupper(unit) ? 2 : 0);
        text += fmt::format(R"({}{{"Id": {}, "gid": {}, "P": {{"x": "{}", "y": "{}"}}, "C": [{}], )", text.empty() ? "" : ",\n",
            index, index % 4, index % 4 * 200, index / 4 * 500, units);
        text += fmt::format(R"("OBIM": [{{"Id": {}, "TypeId": 0, "Obj": {{"TA": 4, "CI": {}, "Num": {}}}}}]}})",
            static_cast<int>(bottle.type), bottle.color ? bottle.color - 'a' : -1, bottle.number);
        ++index;
    }
    return "{\"B\": [" + text + "]}";
}

// Keeps the callback, so a test can make the player's choice later and see the state in between.
void FakeHost::onGameFailed(const int&, int failOptions, const std::function<void(int)>& callback)
{
    ++losses;
    options = failOptions;
    choose = callback;
}

void FakeHost::tryShowVideoAD(int, std::function<void()> watched, std::function<void()> failed, std::function<void()>)
{
    // Every request is queued, even one that ends at once, so that endVideo() is the only place
    // where the callbacks are run. With videosLast set, the test must call it itself.
    videos.push_back({ std::move(watched), std::move(failed) });
    if (!videosLast)
        endVideo(hasVideo);
}

void FakeHost::endVideo(bool wasWatched)
{
    // There must be a video waiting. The callbacks are copied and the entry is removed before one
    // of them runs, because it may ask for another video and change the queue.
    const auto [watched, failed] = videos.front();
    videos.pop_front();
    if (const Done& end = wasWatched ? watched : failed)
        end();
}

void BoardTest::SetUp()
{
    os::resetSingletons();
    // A failed assertion in the engine only writes to the log; here it fails the test.
    os::setLogSink([](int priority, const std::string&, const std::string& text) {
        if (priority >= os::LogError && text.find("[Assert failed]") != std::string::npos)
            ADD_FAILURE() << text;
    });
    const std::string sizes
        = "主界面节点尺寸:\n  BOARDITEM区尺寸: {宽度: 1000, 高度: 1200}\n  BOARDITEM尺寸: {宽度: 120, 高度: 440}\n"
          "  BOARDITEM点击区尺寸: {宽度: 150, 高度: 450}\n  ITEM尺寸: {宽度: 100, 高度: 90}\n";
    const std::string rules
        = "配置: {选择方式: 提瓶, 备用区: {是否显示: false}, 教程: {是否显示: true}, 广告: {是否显示: true}}\n"
          "胜负判定: {步数门槛: 1000}\n";
    // The same text goes into the files of all modes, so a test sees the same measures and rules
    // whichever mode it selects. They have to exist before setMode() is called.
    for (const char* file : { "游戏配置.yaml", "游戏配置-kiv.yaml", "游戏配置-kiv-无广告.yaml" })
        write(file, sizes + rules);
    write("bags.json", R"({"包装袋": [{"编号": 1, "类型": "普通"}, {"编号": 2, "类型": "普通"}, {"编号": 3, "类型": "广告"}]})");
    std::string colors = "id,color,surface,name\n";
    // There is one colour for each letter that a bottle text can use.
    for (int id = 0; id < 26; ++id)
        colors += fmt::format("{},#102030,#203040,color{}\n", id, id);
    write("colors.csv", colors);
    std::string levels;
    // One seed for each level, so the file that start() writes, ending in "-1", is the one to be
    // loaded.
    for (int i = 0; i < 300; ++i)
        levels += std::string(i ? ", " : "") + R"({"seeds": 1})";
    write("boards/LevelsConfig.json", R"({"tutorialCount": 1, "levelConfigModels": [)" + levels + "]}");
    setMode(PlayMode::PLAIN);

    scene = vestra::Scene::create();
    vestra::Director::getInstance()->runScene(scene);
    advance(0);
}

// The controller goes first, while the scene and the director it works with still exist. The saved
// game is deleted after that, or the next test could resume it.
void BoardTest::TearDown()
{
    game = nullptr;
    answers->forget();
    scene = nullptr;
    vestra::Director::getInstance()->reset();
    vestra::UserDefaults::getInstance()->deleteValueForKey(kGameDataKey);
    os::setLogSink({});
    os::resetSingletons();
}

void BoardTest::setMode(PlayMode mode, bool reliveBoard, bool sevenByFour, int uiVersion)
{
    GameConfigLoader::ABTestData group;
    group.playMode = mode;
    group.pourOptimize = mode == PlayMode::BAGS; // there pours into one bottle overlap
    group.levelConfigDirectory = "boards";
    group.colorConfigFileName = "colors.csv";
    group.packageBagConfigFileName = "bags.json";
    group.tutorialConfigFileName = "guide.json";
    group.useReliveBoard = reliveBoard;
    group.sevenByFourAddStrategy = sevenByFour;
    group.uiVersion = uiVersion;
    GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
}

// Writes the level and starts it afresh; a saved game is not taken up. Use startAgain() without
// the flag to resume one.
void BoardTest::start(const Bottles& bottles, int level)
{
    write(fmt::format("boards/lv{}-1.json", level), levelText(bottles));
    startAgain(level, true);
}

void BoardTest::startAgain(int level, bool restart)
{
    // The controller asks for its view through this function, and the test keeps hold of the same
    // view. The host is attached before startGame(), so it misses nothing that happens during the
    // start.
    game = std::make_unique<GameController>([this](GameController& controller) {
        view = makeView<FakeGameView>(controller, answers);
        return view.get();
    });
    game->setGameDelegate(&host);
    started = game->startGame(level, scene, restart, fullBottle);
    if (started)
        game->onGameStarted();
}

void BoardTest::killAndResume(int level)
{
    // The record is taken before the controller is destroyed and put back afterwards. The game
    // then resumes from what was stored at the moment of the kill, whatever is written on the way
    // out.
    const vestra::Data saved = vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey);
    game = nullptr;
    answers->forget();
    host.videos.clear();
    vestra::UserDefaults::getInstance()->setDataForKey(kGameDataKey, saved);
    const bool atOnce = answers->atOnce;
    // A new object keeps late answers of the old game away from the new one; only the setting for
    // immediate answers is carried over. The counters restart as well, so a test counts just what
    // happens after resuming.
    answers = std::make_shared<Answers>();
    answers->atOnce = atOnce;
    host.stars = host.wins = host.losses = 0;
    startAgain(level);
}

void BoardTest::pour(int from, int to)
{
    tap(from);
    tap(to);
}

bool BoardTest::use(ButtonClickEvent boost)
{
    // Shared with the callback, which may run after this function has returned and would otherwise
    // write to a dead variable. A boost that answers later is thus reported as false.
    const auto result = std::make_shared<bool>(false); // a swap answers later
    game->useBoostInGame(
        boost, [result](bool value) { *result = value; }, nullptr);
    return *result;
}

std::string BoardTest::unitsOf(const ContainerModel* model)
{
    std::string units;
    for (const ItemModel* unit : model->getItems())
        units += static_cast<char>(unit->getColor() + (unit->isUnknown() ? 'A' : 'a'));
    return units;
}

// Plans the whole game from the present board and then taps it through, so nothing may change the
// board meanwhile. Hidden and special bottles count as closed. The result is true only for exactly
// one win, so a win reported twice fails too.
bool BoardTest::playToWin(float secondsAPour)
{
    Pours pours;
    std::set<std::vector<std::string>> seen;
    std::vector<std::string> contents;
    for (const auto& item : game->getSortController()->getBoardItemControllers()) {
        const bool open = item->getModel()->isVisible() && item->getModel()->getType() == BoardItemModelType::BOTTLE;
        contents.push_back(open ? unitsOf(item->getModel()) : "closed");
    }
    if (!findWin(contents, seen, pours))
        return false;
    for (auto [from, to] : pours) {
        // The plan holds places in the list, but taps go by id.
        pour(game->getSortController()->getBoardItemControllers()[from]->getId(),
            game->getSortController()->getBoardItemControllers()[to]->getId());
        advance(secondsAPour);
    }
    advance(1);
    return host.wins == 1;
}

std::string BoardTest::contents() const
{
    std::string text;
    for (const BoardItemModel* item : game->getGameModel().getBoardItems())
        text += unitsOf(item) + '|';
    // Small letters throughout, so two boards compare equal even if one has uncovered more units
    // than the other.
    std::ranges::transform(text, text.begin(), [](char unit) { return static_cast<char>(std::tolower(unit)); });
    return text;
}

// Puts everything that should survive a restart into one text, so the states before and after can
// be compared and a difference can be read from the failure message.
std::string BoardTest::describe() const
{
    std::string text;
    GameModel& model = game->getGameModel();
    for (const BoardItemModel* item : model.getBoardItems())
        text += fmt::format("{}:{}{}[{}]{} at {:.2f},{:.2f} x{:.3f}\n", item->getId(), static_cast<int>(item->getType()),
            item->isVisible() ? "" : " hidden", unitsOf(item), item->getNumber(), item->getPosition().x, item->getPosition().y,
            item->getScale());
    for (const SpareSlotModel* slot : model.getSpareSlots())
        text += "(" + unitsOf(slot) + ")";
    for (const PackageBagModel* bag : model.getPackageBags())
        text += fmt::format("bag {}{} ", bag->getColor(), bag->isVisible() ? "" : " away");
    if (model.getPackageBagAreaModel())
        for (auto [color, count] : model.getPackageBagAreaModel()->getUnusedColorsForPackageBags())
            text += fmt::format("{}x{} ", count, color);
    // Units that went to spare slots cut the chain of moves that a resumed board can still take back.
    if (model.getSpareSlots().empty())
        text += fmt::format("undo {} ", model.getUndoModel().getOperationHistorySize());
    return text + fmt::format("stars {}", host.stars);
}

// A depth-first search that leaves the winning pours in "pours" and returns true; on failure the
// list is as it was before. Boards already seen are dropped, since pouring to and fro would never
// end.
bool BoardTest::findWin(const std::vector<std::string>& bottles, std::set<std::vector<std::string>>& seen, Pours& pours)
{
    const auto isDone = [](const std::string& units) {
        return units.empty() || units == "closed" || units == std::string(fullBottle, units[0]);
    };
    if (std::ranges::all_of(bottles, isDone))
        return true;
    if (!seen.insert(bottles).second)
        return false;
    for (size_t from = 0; from < bottles.size(); ++from)
        for (size_t to = 0; to < bottles.size(); ++to) {
            auto next = bottles;
            // Moves the top run as far as it fits. The source must be neither finished nor empty
            // before its top is read; comparing with the original board stops the loop at the next
            // colour.
            while (from != to && !isDone(bottles[from]) && bottles[to] != "closed" && next[to].size() < fullBottle
                && !next[from].empty() && next[from].back() == bottles[from].back()
                && (next[to].empty() || next[to].back() == next[from].back())) {
                next[to] += next[from].back();
                next[from].pop_back();
            }
            // Nothing was moved, either because the pour is not allowed or because both places are
            // the same.
            if (next == bottles)
                continue;
            pours.emplace_back(from, to);
            if (findWin(next, seen, pours))
                return true;
            // This pour led nowhere, so it is taken off the plan before the next pair is tried.
            pours.pop_back();
        }
    return false;
}

}
