// Scenes with scripts for tests. A step is written as in a shell: the method, then its arguments; an argument in
// parentheses is a method that gives the value.
//
//     function("初始化", { "storageTemporaryVariablesString 名 开始", "notifyDevelopment 块 名" });
#pragma once

#include "platform/behaviour/workspace.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "tests/quendo/scene_source.h"

#include <functional>
#include <sstream>

// A test first writes its scripts, nodes and embedded files into the scene, then calls start()
// once they are complete, and after that runs scripts and compares what listener and observer
// kept. Scripts get their keys in the order they are written, so the first function is func_1, and
// tests rely on these names.
class ScriptTest : public SceneTest {
protected:
    using Steps = std::vector<std::string>;
    using Notified = std::function<void(quendo::NotifyDevelopmentWaiter*, const std::string& name, const std::string& parameter)>;

    // Hears notifications, keeps them as "name", "name(parameter)", and answers as it is told.
    struct Listener : quendo::NotifyDevelopmentDelegate {
        void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
            std::string parameter, bool wait, vestra::Node* node) override
        {
            // Kept before the answer is given, so an answer can already count this notification in
            // heard.
            heard.push_back(parameter.empty() ? name : name + "(" + parameter + ")");
            lastManager = manager;
            lastNode = node;
            lastWait = wait;
            // The answer is copied before the call because it may destroy this listener or set
            // another answer. Nothing of the listener is touched after it returns.
            if (auto act = answer)
                act(waiter, name, parameter);
        }
        std::vector<std::string> heard;
        Notified answer;
        quendo::ZappetKivManager* lastManager = nullptr;
        vestra::Node* lastNode = nullptr;
        bool lastWait = false;
    };

    // Keeps the reports of what scripts missed, as "block: description".
    struct Observer : kiv::KivTressilTreeObserver {
        void onTreeStart(const std::string& id) override { events.push_back("start " + id); }
        void onTreeEnd(const std::string& id, int status, const std::map<std::string, std::string>&) override
        {
            events.push_back("end " + id + " " + std::to_string(status));
        }
        void onTreeStepStart(const std::string&, const std::string& blockId) override { events.push_back("step " + blockId); }
        void onTreeError(const std::string& report) override { errors.push_back(report); }
        std::vector<std::string> events, errors;
    };

    void SetUp() override
    {
        // The comma expression registers the methods and creates the manager in order, and being
        // static it runs once for the whole process, not once for each test.
        static const bool registered = (tressil::zappetBtLoader::addMetaToKivLader(), BTManger::getInstance(), true);
        ASSERT_TRUE(registered);
        SceneTest::SetUp();
        // tree() writes its files here, so the folder must exist before the first script is
        // written.
        std::filesystem::create_directories(folder + "Zappet_BT");
        file.mutable_zappet()->set_iszappetnode(true);
    }

    void TearDown() override
    {
        // The references go before the base class tears the scene down, and the workspace is shut
        // down last, when the fixture no longer holds a manager.
        scripts = nullptr;
        reader = nullptr;
        SceneTest::TearDown();
        tressil::workspace::shutdown(); // forgets the trees
    }

    // --- Writing --------------------------------------------------------------------------------------------------
    void startAnotherFile()
    {
        // The counter keys is not reset, so scripts of the second file get new keys and do not
        // overwrite the trees of the first in the shared folder.
        file.Clear();
        // The empty string takes index 0 before cached() adds any other.
        file.add_stringcache("");
        file.set_autoplaysequenceid(-1);
        file.mutable_root()->set_classname(cached("QSNode"));
        file.mutable_zappet()->set_iszappetnode(true);
    }

    // Turns one method and its arguments into XML, and calls itself for an argument in
    // parentheses. "notifyDevelopment 块 名" becomes a method element with the two values 块 and 名.
    // Words go in unescaped, so they must not hold quotes or angle brackets.
    static std::string call(std::istream& words)
    {
        std::string word;
        words >> word;
        std::string xml = "<method name='" + word + "'>";
        // Skipping white space at the end of the text sets eof, which ends the loop without an
        // empty last value.
        while (words >> std::ws && !words.eof()) {
            const int next = words.peek();
            // The closing parenthesis stays in the stream, because the caller that read the
            // opening one also takes this one.
            if (next == ')')
                break;
            if (next == '(') {
                words.get();
                xml += call(words);
                words >> std::ws;
                words.get();
                continue;
            }
            word.clear();
            // Reads byte by byte. The two separators are ASCII, so the bytes of a Chinese
            // character are never split.
            for (int c = next; c != ' ' && c != ')' && c != EOF; c = words.peek())
                word += static_cast<char>(words.get());
            // A word of two double quotes stands for the empty string, which could not be written
            // otherwise between spaces.
            xml += "<value v='" + (word == "\"\"" ? "" : word) + "'/>";
        }
        return xml + "</method>";
    }

    // Writes a tree that is not listed in the scene file. Other scripts reach it by its key, as in
    // startLoop or customFunc. The same key written twice replaces the file.
    void tree(const std::string& key, const Steps& steps)
    {
        std::string xml = "<tree><sequence>";
        for (const std::string& step : steps) {
            std::istringstream words(step);
            xml += "<call>" + call(words) + "</call>";
        }
        vestra::FileUtils::getInstance()->writeStringToFile(xml + "</sequence></tree>", folder + "Zappet_BT/" + key + ".xml");
    }

    void script(const std::string& type, const std::string& scriptName, const Steps& steps)
    {
        // One counter serves every type: a function followed by a message script gives func_1 and
        // msg_2.
        const std::string key = type + "_" + std::to_string(++keys);
        auto& entry = (*file.mutable_zappet()->mutable_zappettrees())[key];
        entry.set_treetype(type);
        entry.set_treename(scriptName);
        tree(key, steps);
    }
    void function(const std::string& functionName, const Steps& steps) { script("func", functionName, steps); }

    // Name and key are the same string, so tests find the node and name its scripts with one word.
    QuendoInfo::Node& scriptNode(QuendoInfo::Node& parent, const std::string& className, const std::string& key)
    {
        QuendoInfo::Node& node = addNode(parent, className);
        node.set_zappetname(cached(key));
        node.set_zappetkey(cached(key));
        return node;
    }

    void embed(const std::string& fileName, const std::string& key)
    {
        property(scriptNode(*file.mutable_root(), "KIVFile", key), quendo::PropertyType::KIVFile, "kivFile")
            .set_intvalue(cached(fileName));
    }

    // --- Running --------------------------------------------------------------------------------------------------
    quendo::ZappetKivManager* start()
    {
        // Gives null when the scene could not be built, so tests assert on the result. Listener
        // and observer are attached after loading and hear nothing from before.
        root = show();
        scripts = root ? reader->getZappetKivManager() : nullptr;
        if (scripts) {
            scripts->setNotifyDevelopmentDelegate4AllChildren(&listener);
            scripts->setTreeObserver(&observer);
        }
        return scripts;
    }

    // Needs a successful start(), since scripts is used unchecked.
    vestra::Node* node(const std::string& key)
    {
        ZappetErrorInfo error;
        return scripts->getNodeByKey(key, error);
    }

    // Declared before scripts, so listener and observer are destroyed after the fixture's
    // reference to the manager.
    Listener listener;
    Observer observer;
    vestra::RefPtr<vestra::Node> root;
    vestra::RefPtr<quendo::ZappetKivManager> scripts;
    int keys = 0;
};
