/*
 * Keeps the services' parts in one protobuf message with a checksum. The constructor loads them,
 * keep hands a service its part and registers its saver, and step or flush collects new parts from
 * the savers and replaces the file after a change. Only the changed flag is atomic, so the other
 * methods must not run at the same time.
 */
#include "app/backend/state_file.h"

#include "app/backend/state.pb.h"
#include "platform/base/checksum.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/log.h"

namespace backend {

namespace {

constexpr double secondsBetweenWritings = 0.9;

using StoredParts = std::map<std::string, std::string>;

// Each sum is the start of the next, so the order counts. A protobuf map has no fixed order, which
// is why the parts are compared as a sorted std::map.
uint32_t checksumOfParts(const StoredParts& parts)
{
    uint32_t sum = os::checksum({});
    for (const auto& [service, bytes] : parts)
        sum = os::checksum(bytes, os::checksum(service, sum));
    return sum;
}

bool writeParts(const std::filesystem::path& file, const StoredParts& parts)
{
    StoredState state;
    state.mutable_services()->insert(parts.begin(), parts.end());
    state.set_checksum(checksumOfParts(parts));
    return os::replaceFile(file, state.SerializeAsString());
}

}

StateFile::StateFile(std::filesystem::path path) : file(std::move(path))
{
    StoredState state;
    // Empty bytes parse as an empty state, so it takes the test for existence below to tell a file
    // from none.
    if (!state.ParseFromString(os::readFile(file))) {
        setAside();
    } else if (std::filesystem::exists(file)) {
        stored = { state.services().begin(), state.services().end() };
        if (state.checksum() == checksumOfParts(stored))
            return;
        os::log(os::LogWarning, "backend", file.string() + " is not as it was last saved; what can be read is kept");
    }
    writeParts(file, stored); // The file exists from the first start on, so Backend can tell when it was lost.
}

void StateFile::keep(
    const std::string& service, const std::function<bool(const std::string&)>& load, std::function<std::string()> save)
{
    if (const auto found = stored.find(service); found != stored.end() && !load(found->second)) {
        setAside();
        markChanged(); // writes the other services' parts to a new file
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
    // The flag is cleared before the savers run, so a change marked during the writing leads to
    // another one.
    if (!changed.exchange(false))
        return;
    nextWriting = os::clock::steadySeconds() + secondsBetweenWritings;
    for (const auto& [service, save] : savers)
        stored[service] = save();
    if (!writeParts(file, stored))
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
