#include "app/backend/state_file.h"

#include "app/backend/state.pb.h"
#include "app/backend/whole_file.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/log.h"

namespace backend {

namespace {
constexpr double secondsBetweenWritings = 0.9;
}

StateFile::StateFile(std::filesystem::path path) : file(std::move(path))
{
    StoredState state;
    if (state.ParseFromString(readWholeFile(file)))
        stored = { state.services().begin(), state.services().end() };
    else
        setAside();
}

void StateFile::keep(
    const std::string& service, const std::function<bool(const std::string&)>& load, std::function<std::string()> save)
{
    if (const auto found = stored.find(service); found != stored.end() && !load(found->second)) {
        setAside();
        markChanged(); // the other services' parts are still good
    }
    savers[service] = std::move(save);
}

void StateFile::step()
{
    if (os::clock::steadySeconds() >= nextWriting)
        flush();
}

void StateFile::flush()
{
    if (!changed.exchange(false))
        return;
    nextWriting = os::clock::steadySeconds() + secondsBetweenWritings;
    for (const auto& [service, save] : savers)
        stored[service] = save();
    StoredState state;
    state.mutable_services()->insert(stored.begin(), stored.end());
    if (!os::replaceFile(file, state.SerializeAsString()))
        markChanged();
}

void StateFile::setAside() const
{
    const std::string aside = file.string() + ".damaged";
    std::error_code ignored;
    std::filesystem::rename(file, aside, ignored);
    os::log(os::LogWarning, "backend", "the stored state is damaged, and is set aside as " + aside);
}

}
