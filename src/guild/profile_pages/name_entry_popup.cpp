/*
 * Opens a popup with a text box and checks the name typed into it. The box is bound through an
 * entry that open() adds to the caller's table, so the nodes are reported before the popup is
 * shown.
 */
#include "src/guild/profile_pages/name_entry_popup.h"

namespace guild {

void NameEntryPopup::open(const std::string& file, const std::string& showFunction, ScriptTable table)
{
    table.emplace_back(reportNodes, "输入框", [this](const ScriptCall& call) {
        filter.bind(call.node, { .checkLetters = true, .onOtherKey = [this] { host.notify("key5"); }, .hintScene = page });
        filter.setText("");
    });
    page.open(host.popupParent(), file, std::move(table));
    page.run(reportNodes);
    page.run(showFunction);
}

std::optional<std::string> NameEntryPopup::checkedName()
{
    const TextVerdict verdict = filter.verdict();
    if (verdict == TextVerdict::fine)
        return filter.getQuaInputText();
    // Every other verdict shares key5.
    host.notify(verdict == TextVerdict::tooShort ? "key4" : verdict == TextVerdict::sensitive ? "key6" : "key5");
    return {};
}

}
