// What clients report of their errors, for whoever looks into them later.
#pragma once

namespace localserver {

class Call;

// Writes the report into the state's folder "reports", which keeps the latest ones; that of who has no session, and may
// send any number, into "strangers". Without a state nothing is kept.
void keepReport(const Call& call);
// The same in "dumps", for lines that a scripted test has collected under a name.
void keepDump(const Call& call);

} // namespace localserver
