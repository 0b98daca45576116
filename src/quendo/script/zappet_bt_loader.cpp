/*
 * Makes the methods and properties of KivTressilTree known to the behaviour library under the
 * names that tree files use. addMetaToKivLader() hands three callbacks to the loader. createMeta()
 * fills one AgentMeta, group by group, and stores it under the id of the class name;
 * registerMeta() makes the type itself known, and unRegisterMeta() takes it out again. Steps that
 * act on a File pass through Forms, which turns one method into two functions, so that the
 * script's own file and an embedded one share the same code.
 */
#include "src/quendo/script/zappet_bt_loader.h"

#include "src/quendo/script/kiv_behavior_loader.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using kiv::Text;
using Script = kiv::KivTressilTree;

namespace tressil {

namespace {

constexpr uint32_t treeSignature = 2; // compared only with meta files, of which there are none
// The callbacks below build their keys from this one string: the id of the stored meta, the name
// of the type and the name of its vector type. They have to agree, so change it here and not in
// one of them.
constexpr const char* className = "kiv::KivTressilTree";

// A step on a File is two methods: one for the script's own file, one that takes the path of an embedded one.
template <auto step> struct Forms;

// Matches a step whose first two parameters are the block id and the File; Rest takes whatever
// follows. The general template above has no body, so a method that fits neither specialisation,
// for instance a const one, stops the build instead of being registered wrongly.
template <typename Result, typename... Rest, Result (Script::*step)(const Text&, const Script::File&, Rest...)>
struct Forms<step> {
    // The empty braces make a default File, which stands for the script's own file. The tree file
    // therefore passes the block id and then the step's remaining arguments, with no path between
    // them.
    static Result own(Script& tree, const Text& blockId, Rest... rest) { return (tree.*step)(blockId, {}, rest...); }
    static Result embedded(Script& tree, const Text& blockId, const Text& path, Rest... rest)
    {
        // The path turns into a File by implicit conversion. In the tree file it comes second,
        // right after the block id and before the remaining arguments.
        return (tree.*step)(blockId, path, rest...);
    }
};

// A step that only answers a question takes no block.
template <typename Result, typename... Rest, Result (Script::*question)(const Script::File&, Rest...)> struct Forms<question> {
    // Without a block id the File is the first parameter, so the embedded form takes its path
    // first. The compiler picks this specialisation by the method's signature; giving a question a
    // block id would move the path to second place for the tree files that call it.
    static Result own(Script& tree, Rest... rest) { return (tree.*question)({}, rest...); }
    static Result embedded(Script& tree, const Text& path, Rest... rest) { return (tree.*question)(path, rest...); }
};

// Registers both forms of one step. For example, addForms<&Script::showNode>(meta, "showNode",
// "showKivNode") binds "showNode" to own() and "showKivNode" to embedded(), and both end in
// Script::showNode. The step is a template argument, so it must name exactly one method: an
// overload of it in Script would make the address ambiguous and break the build.
template <auto step> void addForms(AgentMeta& meta, const char* name, const char* embeddedName)
{
    meta.addMethod<&Forms<step>::own>(name);
    meta.addMethod<&Forms<step>::embedded>(embeddedName);
}

// The names are plain strings that the compiler does not compare with the methods. Renaming a
// method means changing the pointer here, while a changed string still compiles but no longer
// matches the tree files that use the old one.
void addVariables(AgentMeta& meta)
{
    // These five are registered as properties; what follows in this group are methods.
    meta.addProperty<&Script::temporaryVariablesBool>("temporaryVariablesBool");
    meta.addProperty<&Script::temporaryVariablesFloat>("temporaryVariablesFloat");
    meta.addProperty<&Script::temporaryVariablesInt>("temporaryVariablesInt");
    meta.addProperty<&Script::temporaryVariablesString>("temporaryVariablesString");
    meta.addProperty<&Script::videoIsSuccess>("videoIsSuccess");

    meta.addMethod<&Script::storageTemporaryVariableBool>("storageTemporaryVariableBool");
    meta.addMethod<&Script::storageTemporaryVariables>("storageTemporaryVariables");
    meta.addMethod<&Script::storageTemporaryVariablesString>("storageTemporaryVariablesString");
    meta.addMethod<&Script::getLocalTreeFloat>("getLocalTreeFloat");
    meta.addMethod<&Script::getLocalTreeString>("getLocalTreeString");
    meta.addMethod<&Script::getFunBoolVar>("getFunBoolVar");
    meta.addMethod<&Script::getFunStringVar>("getFunStringVar");
    meta.addMethod<&Script::addFunLocalBoolToMap>("addFunLocalBoolToMap");
    meta.addMethod<&Script::addFunLocalStringToMap>("addFunLocalStringToMap");
    meta.addMethod<&Script::clearFunLocalMap>("clearFunLocalMap");

    meta.addMethod<&Script::getGlobalFloat>("getGlobalFloat");
    meta.addMethod<&Script::getGlobalString>("getGlobalString");
    meta.addMethod<&Script::setGlobalDataVar>("setGlobalDataVar");
    meta.addMethod<&Script::getCustomFloat>("getCustomFloat");
    meta.addMethod<&Script::getCustomString>("getCustomString");
    meta.addMethod<&Script::setCustomDataVar>("setCustomDataVar");
    meta.addMethod<&Script::addCustomDataVar>("addCustomDataVar");
    meta.addMethod<&Script::getCoderFloat>("getCoderFloat");
    meta.addMethod<&Script::getCoderString>("getCoderString");
    // The one step of this group that goes through addForms. Its second name does not follow from
    // the first, which is why addForms takes both names instead of building one from the other.
    addForms<&Script::setCoderDataVar>(meta, "setCoderDataVar", "setSubZappetCoderDataVar");
    meta.addMethod<&Script::updateSubZappetVariables>("updateSubZappetVariables");

    meta.addMethod<&Script::globalListVarAdd>("globalListVarAdd");
    meta.addMethod<&Script::globalListVarCount>("globalListVarCount");
    meta.addMethod<&Script::globalListVarDeleteAll>("globalListVarDeleteAll");
    meta.addMethod<&Script::globalListVarDeleteOne>("globalListVarDeleteOne");
    meta.addMethod<&Script::globalListVarFindValueID>("globalListVarFindValueID");
    meta.addMethod<&Script::globalListVarHasValue>("globalListVarHasValue");
    meta.addMethod<&Script::globalListVarIndexValue>("globalListVarIndexValue");
    meta.addMethod<&Script::globalListVarInsertBefore>("globalListVarInsertBefore");
    meta.addMethod<&Script::globalListVarReplace>("globalListVarReplace");
}

void addOperators(AgentMeta& meta)
{
    meta.addMethod<&Script::stringEqual>("stringEqual");
    meta.addMethod<&Script::stringLen>("stringLen");
    meta.addMethod<&Script::stringLink>("stringLink");
    meta.addMethod<&Script::stringLinkMoreOperator>("stringLinkMoreOperator");
    meta.addMethod<&Script::findSubString>("findSubString");
    meta.addMethod<&Script::stringToFloat>("stringToFloat");
    meta.addMethod<&Script::floatToString>("floatToString");
    meta.addMethod<&Script::floatFormat>("floatFormat");
    meta.addMethod<&Script::numberOperator>("numberOperator");
    meta.addMethod<&Script::numModOperator>("numModOperator");
    meta.addMethod<&Script::numRandOperator>("numRandOperator");
    meta.addMethod<&Script::randOperator>("randOperator");
    // Taken from Agent and not from Script, unlike the other methods registered here.
    meta.addMethod<&Agent::LogMessage>("LogMessage");
}

void addCalls(AgentMeta& meta)
{
    addForms<&Script::customFunc>(meta, "customFunc", "kivCustomFunc");
    meta.addMethod<&Script::startLoop>("startLoop");
    meta.addMethod<&Script::onLoopEnd>("onLoopEnd");
    meta.addMethod<&Script::getLoopTimes>("getLoopTimes");
    meta.addMethod<&Script::messageSend>("messageSend");
    meta.addMethod<&Script::notifyDevelopment>("notifyDevelopment");
    // Each of the four notifications has a second method ending in "Wait". The variants for a node
    // in an embedded file are methods of their own too, not made by addForms, so a change to the
    // parameters of one has to be repeated in its counterparts.
    meta.addMethod<&Script::notifyDevelopmentWait>("notifyDevelopmentWait");
    meta.addMethod<&Script::notifyDevelopmentWithParam>("notifyDevelopmentWithParam");
    meta.addMethod<&Script::notifyDevelopmentWithParamWait>("notifyDevelopmentWithParamWait");
    meta.addMethod<&Script::notifyDevelopmentWithParamAndNode>("notifyDevelopmentWithParamAndNode");
    meta.addMethod<&Script::notifyDevelopmentWithParamAndNodeWait>("notifyDevelopmentWithParamAndNodeWait");
    meta.addMethod<&Script::notifyDevelopmentWithParamAndSubkivNode>("notifyDevelopmentWithParamAndSubkivNode");
    meta.addMethod<&Script::notifyDevelopmentWithParamAndSubkivNodeWait>("notifyDevelopmentWithParamAndSubkivNodeWait");
}

// The second names follow no single pattern: "showKivNode", "sceneNodeGetPosX",
// "setSubkivNodeRotation" and "setSubKivSpineSkeletonSkin" all mark the embedded form, and even
// the case of "Subkiv" varies. Copy them exactly when touching these lines.
void addNodes(AgentMeta& meta)
{
    addForms<&Script::showNode>(meta, "showNode", "showKivNode");
    addForms<&Script::hiddenNode>(meta, "hiddenNode", "hiddenKivNode");
    addForms<&Script::isHiddenNode>(meta, "isHiddenNode", "isHiddenKivNode");
    // These two have a single name and no form that takes the path of an embedded file.
    meta.addMethod<&Script::showSelf>("showSelf");
    meta.addMethod<&Script::hiddenSelf>("hiddenSelf");
    addForms<&Script::nodeGetPosX>(meta, "nodeGetPosX", "sceneNodeGetPosX");
    addForms<&Script::nodeGetPosY>(meta, "nodeGetPosY", "sceneNodeGetPosY");
    addForms<&Script::nodeGetGlobalPosX>(meta, "nodeGetGlobalPosX", "sceneNodeGetGlobalPosX");
    addForms<&Script::nodeGetGlobalPosY>(meta, "nodeGetGlobalPosY", "sceneNodeGetGlobalPosY");
    addForms<&Script::nodeSetPos>(meta, "nodeSetPos", "sceneNodeSetPos");
    addForms<&Script::nodeSetGlobalPos>(meta, "nodeSetGlobalPos", "sceneNodeSetGlobalPos");
    addForms<&Script::setNodeRotation>(meta, "setNodeRotation", "setSubkivNodeRotation");
    addForms<&Script::setNodeScale>(meta, "setNodeScale", "setSubkivNodeScale");
    addForms<&Script::setButtonEnable>(meta, "setButtonEnable", "setSubkivButtonEnable");
    addForms<&Script::kivProgressBar>(meta, "kivProgressBar", "sceneProgressBar");

    addForms<&Script::setLabelTitle>(meta, "setLabelTitle", "setSceneLabelTitle");
    addForms<&Script::updateLabelPlaceHolder>(meta, "updateLabelPlaceHolder", "updateSceneLabelPlaceHolder");
    addForms<&Script::setSpriteImage>(meta, "setSpriteImage", "setSubkivSpriteImage");
    addForms<&Script::setSpritePlist>(meta, "setSpritePlist", "setSubkivSpritePlist");
    // Both pairs of names lead to the same method, so setSkeletonSkin answers to four names and
    // cannot tell from the call which one was used. setSkeletonFrame below is bound in the same
    // way. Separate behaviour for the "Spine4" names would need a method of its own.
    addForms<&Script::setSkeletonSkin>(meta, "setSpineSkeletonSkin", "setSubKivSpineSkeletonSkin");
    addForms<&Script::setSkeletonSkin>(meta, "setSpine4SkeletonSkin", "setSubKivSpine4SkeletonSkin");
    addForms<&Script::setSkeletonFrame>(meta, "setSpineSkelFrame", "setSubKivSpineSkelFrame");
    addForms<&Script::setSkeletonFrame>(meta, "setSpine4SkelFrame", "setSubKivSpine4SkelFrame");
}

// Rotation, scale and timeline steps come in three variants: plain, "Wait" and "WithCallBack".
// With two forms for each variant, rotation alone takes up six names. A new variant therefore
// needs one more method in Script and one more addForms line here.
void addMovements(AgentMeta& meta)
{
    addForms<&Script::playRotationAnim>(meta, "playRotationAnim", "playSubkivRotationAnim");
    addForms<&Script::playRotationAnimWait>(meta, "playRotationAnimWait", "playSubkivRotationAnimWait");
    addForms<&Script::playRotationAnimWithCallBack>(meta, "playRotationAnimWithCallBack", "playSubkivRotationAnimWithCallBack");
    addForms<&Script::playScaleAnim>(meta, "playScaleAnim", "playSubkivScaleAnim");
    addForms<&Script::playScaleAnimWait>(meta, "playScaleAnimWait", "playSubkivScaleAnimWait");
    addForms<&Script::playScaleAnimWithCallBack>(meta, "playScaleAnimWithCallBack", "playSubkivScaleAnimWithCallBack");
    addForms<&Script::progressBarUpdate>(meta, "progressBarUpdate", "sceneProgressBarUpdate");
    addForms<&Script::labelNumberIncrease>(meta, "labelNumberIncrease", "sceneLabelNumberIncrease");
    // These three are registered directly, so each has one name and takes its arguments just as
    // the method declares them.
    meta.addMethod<&Script::nodeSetAnimAction>("nodeSetAnimAction");
    meta.addMethod<&Script::nodeSetAnimWaitAction>("nodeSetAnimWaitAction");
    meta.addMethod<&Script::nodeSetAnimActionWithCallBack>("nodeSetAnimActionWithCallBack");

    addForms<&Script::playTimeLine>(meta, "playTimeLine", "playSubkivTimeLine");
    addForms<&Script::playTimeLineWait>(meta, "playTimeLineWait", "playSubkivTimeLineWait");
    addForms<&Script::playTimeLineWithCallBack>(meta, "playTimeLineWithCallBack", "playSubkivTimeLineWithCallBack");
    addForms<&Script::stopTimeLine>(meta, "stopTimeLine", "stopSubkivTimeLine");
}

void addAdsAndSound(AgentMeta& meta)
{
    meta.addMethod<&Script::showInterstitialAds>("showInterstitialAds");
    meta.addMethod<&Script::showRewardVideoAds>("showRewardVideoAds");
    // This state has a method of its own, while "getInterstitialAdsState" is bound in
    // addStateQueries() to a method shared with other names.
    meta.addMethod<&Script::getRewardVideoAdsState>("getRewardVideoAdsState");
    meta.addMethod<&Script::rewardVideoIsLoad>("rewardVideoIsLoad");
    meta.addMethod<&Script::playWiseSound>("playWiseSound");
}

// Here the registered names equal the method names, and no step has a second form.
void addComposedSteps(AgentMeta& meta)
{
    meta.addMethod<&Script::hasVariable>("hasVariable");
    meta.addMethod<&Script::readVariable>("readVariable");
    meta.addMethod<&Script::calculate>("calculate");
    meta.addMethod<&Script::numberText>("numberText");
    meta.addMethod<&Script::joined>("joined");
    meta.addMethod<&Script::setShown>("setShown");
    meta.addMethod<&Script::restartParticles>("restartParticles");
    meta.addMethod<&Script::showText>("showText");
    meta.addMethod<&Script::showPicture>("showPicture");
    meta.addMethod<&Script::changeNode>("changeNode");
    meta.addMethod<&Script::beginBranches>("beginBranches");
    meta.addMethod<&Script::startBranch>("startBranch");
    meta.addMethod<&Script::endBranches>("endBranches");
}

void addStateQueries(AgentMeta& meta)
{
    meta.addMethod<&Script::getTreeState>("getTreeState");
    meta.addMethod<&Script::getTimeLineState>("getTimeLineState");
    // Six names are bound to one method, so the name does not choose the code that runs. A further
    // state that can be answered in the same way needs a new string in this list and no new
    // method.
    for (const char* name : { "getInterstitialAdsState", "getLoopState", "getNotifyDevelopmentState", "getRotationAnimState",
             "getScaleAnimState", "getSubKivTreeState" })
        meta.addMethod<&Script::getWaitableStateOf>(name);
    // The same for four more names, with the method for nodes. "getSubkivTimeLineState" belongs
    // here, although "getTimeLineState" above has a method of its own.
    for (const char* name :
        { "getNodeAnimState", "getSubkivRotationAnimState", "getSubkivScaleAnimState", "getSubkivTimeLineState" })
        meta.addMethod<&Script::getWaitableStateOfNode>(name);
}

}

void zappetBtLoader::addMetaToKivLader()
{
    // Passes on the three functions and does nothing else; when they run is up to the loader.
    KivBehaviorLoader::getInstance()->addAgentMeta(createMeta, registerMeta, unRegisterMeta);
}

void zappetBtLoader::createMeta()
{
    // The meta is filled as a local object and stored at the end, so what is stored is complete.
    // It is moved away there and must not be used afterwards. A group function that is not called
    // here leaves its names out of the instruction set.
    AgentMeta meta(treeSignature);
    addVariables(meta);
    addOperators(meta);
    addCalls(meta);
    addNodes(meta);
    addMovements(meta);
    addAdsAndSound(meta);
    addComposedSteps(meta);
    addStateQueries(meta);
    addVectorOperations(meta);
    storeMeta(stringId(className), std::move(meta));
}

void zappetBtLoader::registerMeta() { registerType<Script>(className); }

void zappetBtLoader::unRegisterMeta()
{
    removeType(className);
    // The second name is put together as "vector<kiv::KivTressilTree>". The conversion to
    // std::string is needed because two character pointers cannot be added.
    removeType("vector<" + std::string(className) + ">");
}

}
