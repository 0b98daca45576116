/*
 * Puts scenes built in memory in place of loaded ones: FakeScenes registers make() as the loader,
 * and each scene it makes gets its own root node, player and the reactions known for its file.
 * Calls from the game are written to the scene's log, while tell() and announce() go the other way
 * and call the game's delegate as a scene's script would. Reactions are copied into a scene when
 * it is made, so they must be registered before the file is opened.
 */
#include "tests/support/fake_scenes.h"

void FakeScene::setCoderDataVar(const std::string& name, const std::string& value)
{
    log.push_back("set " + name + " " + value);
    ZappetKivManager::setCoderDataVar(name, value);
}

std::string FakeScene::runTressilWhitFunName(const std::string& name, const quendo::Flags& flags, const quendo::Texts& texts)
{
    // Flags come before texts, so a call with flag a and text b is logged as "run NAME a=true
    // b=VALUE".
    std::string line = "run " + name;
    for (const auto& [parameter, value] : flags)
        line += " " + parameter + "=" + (value ? "true" : "false");
    for (const auto& [parameter, value] : texts)
        line += " " + parameter + "=" + value;
    log.push_back(line);
    // The reaction may lead the game to drop its last reference to this scene, so this one keeps
    // it alive until the return.
    const vestra::RefPtr<FakeScene> stillHere = this;
    if (const auto found = onRun.find(name); found != onRun.end()) {
        // A copy, because the reaction may change onRun and would otherwise destroy the function
        // that is running.
        const auto act = found->second;
        act(*this);
    }
    return name;
}

std::string FakeScene::variable(const std::string& name) const
{
    ZappetErrorInfo error;
    return getCoderString(name, error);
}

vestra::RefPtr<quendo::NotifyDevelopmentWaiter> FakeScene::tell(
    const std::string& name, const std::string& value, vestra::Node* node, bool wait)
{
    const vestra::RefPtr<FakeScene> stillHere = this;
    const auto waiter = vestra::makeRef<quendo::NotifyDevelopmentWaiter>(nullptr);
    callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
        delegate.onNotifyDevelopment(this, waiter, name, value, wait, node);
    });
    return waiter;
}

FakeScene& FakeScene::announce(const std::string& name)
{
    const auto root = vestra::makeRef<vestra::Node>();
    const auto embedded = vestra::makeRef<FakeScene>();
    embedded->file = name;
    embedded->setRootNode(root);
    auto* component = kivutils::ZappetCompt::create();
    component->setZappetKivManger(embedded);
    root->addComponent(component);
    getRootNode()->addChild(root);
    callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
        // The delegate is handed down before the announcement, so the embedded scene already has
        // it while the game handles that call.
        embedded->setNotifyDevelopmentDelegate4AllChildren(&delegate);
        delegate.onNotifyUpdateSubZappetVariables({ this, embedded, name });
    });
    // An embedded scene is not entered in FakeScenes::opened, so it cannot be found by file name,
    // only through this reference.
    return *embedded;
}

FakeScenes::FakeScenes()
{
    kivutils::replaceScenes([this](const std::string& file) { return make(file); });
}

FakeScene& FakeScenes::operator[](const std::string& file)
{
    const auto scene = std::find_if(opened.rbegin(), opened.rend(), [&](auto& candidate) { return candidate->file == file; });
    if (scene == opened.rend())
        throw std::runtime_error(file + " was not opened");
    return **scene;
}

bool FakeScenes::wasOpened(const std::string& file) const
{
    return std::any_of(opened.begin(), opened.end(), [&](auto& scene) { return scene->file == file; });
}

kivutils::LoadedScene FakeScenes::make(const std::string& file)
{
    // A removed file yields an empty result and is not recorded, so wasOpened() stays false for
    // it.
    if (std::count(missing.begin(), missing.end(), file))
        return {};
    vestra::Node* root = vestra::Node::create();
    const auto player = vestra::makeRef<quendo::KIVAnimationManager>();
    player->setRootNode(root);
    root->setUserObject(player);
    const auto scene = vestra::makeRef<FakeScene>();
    scene->file = file;
    scene->setRootNode(root);
    scene->setKIVAnimationManager(player);
    scene->onRun = acts[file];
    // Nothing takes scenes out again, so closed ones and their logs can still be read.
    opened.push_back(scene);
    return { root, scene, { { root, scene } } };
}
