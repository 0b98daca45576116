// One run of a script: the agent whose methods are the steps that tree files can call.
//
// The first argument of a step is the id of its block in the script editor, for reports only. An argument called
// `...Var` is the name of a variable of this run; the step uses its value. Nothing that is missing stops a script: it
// is reported, and the step goes on with nothing, 0 or "".
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/script/waiters.h"
#include "src/quendo/script/zappet_error_info.h"
#include "src/quendo/script/zappet_kiv_manager.h"

#include <optional>

namespace vestra {
class ActionInterval;
}

namespace quendo {
class NumberTweenManager;
struct NumberTween;
}

namespace kiv {

using quendo::Ended;
using quendo::Flags;
using quendo::Texts;
using quendo::ZappetKivManager;
using tressil::Status;
using vestra::Node;
using Text = std::string;

// An observer of every step that scripts take, and of their errors. Tools install it.
class KivTressilTreeObserver {
public:
    virtual ~KivTressilTreeObserver() = default;
    virtual void onTreeStart(const Text& treeId) = 0;
    virtual void onTreeEnd(const Text& treeId, int status, const Texts& values) = 0;
    virtual void onTreeStepStart(const Text& treeId, const Text& blockId) = 0;
    virtual void onTreeError(const Text& report) = 0; // a JSON object
};

// Reference counted, so that a step may end, stop or close whatever it is part of.
class KivTressilTree : public tressil::Agent, public vestra::Ref {
public:
    static const tressil::HierarchyInfo hierarchyInfo;
    const tressil::HierarchyInfo& GetHierarchyInfo() const override { return hierarchyInfo; }

    // --- For the manager and the waiters ----------------------------------------------------------------------------
    void prepare(ZappetKivManager* newManager, Text id, const Flags& flags, const Texts& texts);
    void runTressilTree(); // the first step at once
    void update(); // one step
    void updateBySubTree(); // one step, if the tree has asked for the state of what it waits for
    void stop();
    void whenEnded(std::function<void()> callback) { ended = std::move(callback); }
    void setLoop(quendo::LoopWaiter* newLoop) { loop = newLoop; }
    ZappetKivManager* getManager() const { return manager.get(); }
    const Text& getTreeId() const { return treeId; }
    const Flags& functionFlags() const { return funLocalFlags; }
    const Texts& functionTexts() const { return funLocalTexts; }

    static constexpr int deepest = 100; // runs that start each other
    static int depth();

    // --- Properties that tree files read and write ------------------------------------------------------------------
    bool temporaryVariablesBool = false;
    float temporaryVariablesFloat = 0;
    int temporaryVariablesInt = 0;
    Text temporaryVariablesString;
    bool videoIsSuccess = false; // the last rewarded video has paid out

    // Whose nodes, timelines and variables a step means: this file's, or those of the embedded file at a path. Scripts
    // call such a step by two names, without and with the path (zappet_bt_loader.cpp).
    using File = std::optional<Text>;

    // --- Variables of this run (steps/variables.cpp) ----------------------------------------------------------------
    void storageTemporaryVariables(const Text& name, float value);
    void storageTemporaryVariablesString(const Text& name, const Text& value);
    void storageTemporaryVariableBool(bool value);
    float getLocalTreeFloat(const Text& name);
    Text getLocalTreeString(const Text& name);
    bool getFunBoolVar(const Text& name); // what the run was started with
    Text getFunStringVar(const Text& name);
    void addFunLocalBoolToMap(const Text& name, bool value); // for the functions and loops that it starts
    void addFunLocalStringToMap(const Text& name, const Text& value);
    void clearFunLocalMap();

    // --- Variables of the file and of all scripts -------------------------------------------------------------------
    Text getGlobalString(const Text& name);
    float getGlobalFloat(const Text& name);
    Text getCustomString(const Text& name);
    float getCustomFloat(const Text& name);
    Text getCoderString(const Text& name);
    float getCoderFloat(const Text& name);
    void setGlobalDataVar(const Text& blockId, const Text& name, const Text& value);
    void setCustomDataVar(const Text& blockId, const Text& name, const Text& value);
    void addCustomDataVar(const Text& blockId, const Text& name, float amount);
    void setCoderDataVar(const Text& blockId, const File& file, const Text& name, const Text& value);
    void updateSubZappetVariables(const Text& blockId, const Text& path, const Text& displayName);

    // --- Lists of the file (steps/lists.cpp) ------------------------------------------------------------------------
    void globalListVarAdd(const Text& blockId, const Text& list, const Text& value);
    float globalListVarCount(const Text& list);
    void globalListVarDeleteAll(const Text& blockId, const Text& list);
    void globalListVarDeleteOne(const Text& blockId, const Text& list, int index);
    float globalListVarFindValueID(const Text& list, const Text& value);
    bool globalListVarHasValue(const Text& list, const Text& value);
    Text globalListVarIndexValue(const Text& list, int index);
    void globalListVarInsertBefore(const Text& blockId, const Text& list, int index, const Text& value);
    void globalListVarReplace(const Text& blockId, const Text& list, int index, const Text& value);

    // --- Operators (steps/operators.cpp) ----------------------------------------------------------------------------
    bool stringEqual(const Text& aVar, const Text& bVar);
    float stringLen(const Text& textVar); // in bytes
    Text stringLink(const Text& aVar, const Text& bVar);
    Text stringLinkMoreOperator(const Text& aVar, const Text& bVar, const Text& cVar, const Text& dVar, const Text& eVar);
    bool findSubString(const Text& textVar, const Text& soughtVar);
    float stringToFloat(const Text& text);
    Text floatToString(float value);
    Text floatFormat(float value, int decimals); // cut, not rounded
    float numberOperator(const Text& numberVar, int operation);
    float numModOperator(const Text& dividendVar, const Text& divisorVar);
    Text numRandOperator(const Text& numberVar); // to the nearest whole number
    float randOperator(const Text& aVar, const Text& bVar); // between the two

    // --- Other scripts, and the game (steps/calls.cpp) --------------------------------------------------------------
    void customFunc(const Text& blockId, const File& file, const Text& treeKey); // waits
    void startLoop(const Text& treeKey); // waits
    void onLoopEnd();
    float getLoopTimes();
    void notifyDevelopment(const Text& blockId, const Text& nameVar);
    void notifyDevelopmentWait(const Text& blockId, const Text& nameVar);
    void notifyDevelopmentWithParam(const Text& blockId, const Text& nameVar, const Text& parameterVar);
    void notifyDevelopmentWithParamWait(const Text& blockId, const Text& nameVar, const Text& parameterVar);
    void notifyDevelopmentWithParamAndNode(const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& key);
    void notifyDevelopmentWithParamAndNodeWait(
        const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& key);
    void notifyDevelopmentWithParamAndSubkivNode(
        const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& path, const Text& key);
    void notifyDevelopmentWithParamAndSubkivNodeWait(
        const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& path, const Text& key);
    void messageSend(const Text& blockId, const Text& message, const Text& valueVar);

    // --- Nodes (steps/nodes.cpp) ------------------------------------------------------------------------------------
    void showNode(const Text& blockId, const File& file, const Text& key);
    void hiddenNode(const Text& blockId, const File& file, const Text& key);
    bool isHiddenNode(const File& file, const Text& key);
    void showSelf(const Text& blockId); // the root of the file
    void hiddenSelf(const Text& blockId);
    float nodeGetPosX(const File& file, const Text& key);
    float nodeGetPosY(const File& file, const Text& key);
    float nodeGetGlobalPosX(const File& file, const Text& key);
    float nodeGetGlobalPosY(const File& file, const Text& key);
    void nodeSetPos(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar);
    void nodeSetGlobalPos(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar);
    void setNodeRotation(const Text& blockId, const File& file, const Text& key, float degrees);
    void setNodeScale(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar);
    void setButtonEnable(const Text& blockId, const File& file, const Text& key, bool on);
    void kivProgressBar(const Text& blockId, const File& file, const Text& key, float percentage);

    // --- What nodes show (steps/looks.cpp) --------------------------------------------------------------------------
    void setLabelTitle(const Text& blockId, const File& file, const Text& key, const Text& title); // to be localised
    void updateLabelPlaceHolder(const Text& blockId, const File& file, const Text& key, const Text& firstVar,
        const Text& secondVar, const Text& thirdVar, const Text& fourthVar);
    void setSpriteImage(const Text& blockId, const File& file, const Text& key, const Text& imageVar);
    void setSpritePlist(const Text& blockId, const File& file, const Text& key, const Text& sheetVar, const Text& frameVar);
    void setSkeletonSkin(const Text& blockId, const File& file, const Text& key, const Text& skin);
    void setSkeletonFrame(const Text& blockId, const File& file, const Text& key, const Text& animation, bool loop);
    void playWiseSound(const Text& blockId, const Text& bankVar, const Text& eventVar);

    // --- Movements, in three forms each (steps/tweens.cpp) ----------------------------------------------------------
    void playRotationAnim(
        const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& angleVar, const Text& ease);
    void playRotationAnimWait(
        const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& angleVar, const Text& ease);
    void playRotationAnimWithCallBack(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
        const Text& angleVar, const Text& ease, const Text& callbackTree);
    void playScaleAnim(
        const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& scaleVar, const Text& ease);
    void playScaleAnimWait(
        const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& scaleVar, const Text& ease);
    void playScaleAnimWithCallBack(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
        const Text& scaleVar, const Text& ease, const Text& callbackTree);
    void progressBarUpdate(const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& startVar,
        const Text& endVar, const Text& ease);
    void labelNumberIncrease(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
        const Text& startVar, const Text& endVar, const Text& ease);

    // Along the path of an animation file, from one point of the world to another. With temporaryVariablesBool the node
    // turns to where it goes.
    void nodeSetAnimAction(const Text& blockId, const Text& key, const Text& animationFile, const Text& startXVar,
        const Text& startYVar, const Text& endXVar, const Text& endYVar);
    void nodeSetAnimWaitAction(const Text& blockId, const Text& key, const Text& animationFile, const Text& startXVar,
        const Text& startYVar, const Text& endXVar, const Text& endYVar);
    void nodeSetAnimActionWithCallBack(const Text& blockId, const Text& key, const Text& animationFile, const Text& callbackTree,
        const Text& startXVar, const Text& startYVar, const Text& endXVar, const Text& endYVar);

    // --- Timelines, by the number that the file gives them (steps/timelines.cpp) ------------------------------------
    void playTimeLine(const Text& blockId, const File& file, const Text& timeline);
    void playTimeLineWait(const Text& blockId, const File& file, const Text& timeline);
    void playTimeLineWithCallBack(const Text& blockId, const File& file, const Text& timeline, const Text& callbackTree);
    void stopTimeLine(const Text& blockId, const File& file); // all of them

    // --- Ads (steps/ads.cpp) ----------------------------------------------------------------------------------------
    void showInterstitialAds(const Text& blockId, const Text& placement); // waits
    void showRewardVideoAds(const Text& blockId, const Text& placement); // waits
    Status getRewardVideoAdsState(const Text&); // at the end videoIsSuccess is set
    bool rewardVideoIsLoad(const Text& placement);

    // --- What the content tool composes scenes from (steps/composed.cpp) --------------------------------------------
    bool hasVariable(const Text& name);
    Text readVariable(const Text& blockId, const Text& name);
    static float calculate(float a, const Text& sign, float b); // Dividing by 0 gives 0.
    static Text numberText(float number); // A whole number has no decimals.
    static Text joined(const Text& a, const Text& b) { return a + b; }
    void setShown(const Text& blockId, const Text& path, const Text& key, bool shown);
    void restartParticles(const Text& blockId, const Text& path, const Text& key);
    void showText(const Text& blockId, const Text& path, const Text& key, const Text& table, const Text& text);
    void showPicture(const Text& blockId, const Text& path, const Text& key, const Text& sheet, const Text& name);
    void changeNode(const Text& blockId, const Text& path, const Text& key, const Text& change, float seconds, float x, float y,
        const Text& ease); // Waits.
    void beginBranches();
    void startBranch(const Text& treeKey, bool awaited);
    void endBranches(); // Waits for those that are awaited.

    // --- The state of what the tree waits for -----------------------------------------------------------------------
    // All queries are this one; the texts that some are given have no meaning.
    Status getWaitableState();
    Status getWaitableStateOf(const Text&) { return getWaitableState(); }
    Status getWaitableStateOfNode(const Text&, const Text&) { return getWaitableState(); }
    Status getTreeState();
    Status getTimeLineState(const Text&) { return getTreeState(); }

private:
    friend class quendo::NumberTweenManager;
    quendo::NumberTween readNumberTween(const Text& durationVar, const Text& startVar, const Text& endVar, const Text& ease);

    // How a timed step ends: the script goes on, it waits, or another tree of this file is run.
    struct Form {
        bool waits = false;
        std::optional<Text> callbackTree {};
    };
    static Form waiting() { return { true }; }
    static Form thenRun(const Text& treeKey) { return { false, treeKey }; }
    void begin(const Form& form, const std::function<void(const Ended&)>& start, std::function<void()> giveUp = {});
    void waitFor(quendo::WaitableStateBase* newWaiter); // null: for nothing

    // Wraps every step: tells the observer of it, and reports its errors.
    template <typename Body> void step(const Text& blockId, Body body)
    {
        onTreeStepStart(blockId);
        ZappetErrorInfo error;
        body(error);
        processError(blockId, error);
    }
    // The same for questions, which are not announced.
    template <typename Body> auto ask(Body body)
    {
        ZappetErrorInfo error;
        auto answer = body(error);
        processError("", error);
        return answer;
    }
    void onTreeStepStart(const Text& blockId);
    void processError(const Text& blockId, const ZappetErrorInfo& error);

    ZappetKivManager* managerOf(const File& file, ZappetErrorInfo& error);
    template <typename T = Node> T* find(const File& file, const Text& key, ZappetErrorInfo& error) // null for another kind
    {
        ZappetKivManager* owner = managerOf(file, error);
        return owner ? dynamic_cast<T*>(owner->getNodeByKey(key, error)) : nullptr;
    }

    // A step on one node, which does nothing when that is missing or of another kind.
    template <typename T = Node, typename Act> void stepOn(const Text& blockId, const File& file, const Text& key, Act act)
    {
        step(blockId, [&](auto& error) {
            if (T* node = find<T>(file, key, error))
                act(node);
        });
    }
    // The same for buttons and skeletons, which have a report of their own for a missing file.
    template <typename T, typename Act> void stepOnPart(const Text& blockId, const File& file, const Text& key, Act act)
    {
        step(blockId, [&](auto& error) {
            if (T* node = find<T>(file, key, error))
                act(node);
            else if (file && !managerOf(file, error))
                error.description = "[" + *file + "] 子kiv不存在";
        });
    }

    template <typename T = Node, typename Make>
    void tween(const Form& form, const Text& blockId, const File& file, const Text& key, const Text& ease, Make make);
    template <typename To> auto towards(const Text& durationVar, const Text& targetVar);
    void runOn(Node* node, const Form& form, vestra::FiniteTimeAction* action);
    struct Flight {
        const Text &animationFile, &startXVar, &startYVar, &endXVar, &endYVar;
    };
    void fly(const Form& form, const Text& blockId, const Text& key, const Flight& flight);
    void runTimeline(const Form& form, const File& file, const Text& timeline);
    void notify(const Text& blockId, const Text& nameVar, const Text* parameterVar, const File& file, const Text* key, bool wait);

    vestra::Weak<ZappetKivManager> manager;
    Text treeId;
    bool running = false;
    bool hasAsked = false; // Whether the tree has polled the present waiter since the wait began.
    vestra::RefPtr<quendo::WaitableStateBase> waiter;
    vestra::Weak<quendo::LoopWaiter> loop; // The loop that runs this tree as its body.
    std::function<void()> ended;
    bool rewarded = false; // by the last rewarded video that has ended

    std::map<Text, float> numbers;
    Texts texts;
    Flags parameterFlags;
    Texts parameterTexts;
    Flags funLocalFlags;
    Texts funLocalTexts;
};

}
