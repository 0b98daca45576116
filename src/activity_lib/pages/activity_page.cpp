/*
 * Ties a page object to its scene, so that the two end together. open() marks the scene with a
 * tag, by which isAnyOpenOn() finds it among the parent's direct children, and gives it a counted
 * reference to the page. Steps given to after() are scheduled on the scene's node and so depend on
 * it.
 */
#include "src/activity_lib/pages/activity_page.h"

#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/ctl_audio_mgr.h"

#include <algorithm>

namespace actlib {

namespace {
constexpr int openPageTag = 241757;
}

bool ActivityPage::isAnyOpenOn(const vestra::Node* parent) { return parent && parent->getChildByTag(openPageTag); }

bool ActivityPage::open(vestra::Node* parent, const std::string& file, ScriptTable table)
{
    scene = ScriptScene::open(parent, file, std::move(table));
    if (!scene)
        return false;
    scene.node()->setTag(openPageTag);
    // If opening fails this line is not reached, and the page lives only as long as its caller
    // holds it.
    kivutils::ZappetCompt::of(scene.node())->companion = std::make_shared<vestra::RefPtr<ActivityPage>>(this);
    return true;
}

void ActivityPage::close()
{
    // Closing the scene may drop the last reference to the page while one of its methods is still
    // running.
    vestra::keepForFrame(this);
    scene.close();
}

void ActivityPage::closeAfter(float seconds)
{
    if (scene)
        scene.node()->setTag(vestra::Node::noTag);
    scene.closeAfter(seconds);
}

void ActivityPage::after(float seconds, Done step) { runAfter(scene.node(), seconds, std::move(step)); }

void ActivityPage::after(float seconds, const std::string& key, Done step)
{
    runAfter(scene.node(), seconds, key, std::move(step));
}

ScriptTable operator+(ScriptTable first, const ScriptTable& second)
{
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

void playSound(const std::string& event) { kivutils::CtlAudioMgr::getInstance()->playEffect(event); }

}
