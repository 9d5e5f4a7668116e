#pragma once

#include <QSize>
#include <QThreadPool>

#include <algorithm>

// Calls work(share, shares) for every share of what is to be done with a scan, on all processors. A small scan isn't
// worth a thread and is one share. The work doesn't throw.
template<class Work>
void inShares(const QSize& scan, const Work& work) {
    constexpr int pixelsOfShare = 1 << 21;
    const int shares = std::max(1, int(qint64(scan.width()) * scan.height() / pixelsOfShare));
    QThreadPool helpers; // waits for them when it goes
    for (int share = 1; share < shares; ++share)
        helpers.start([&work, share, shares] { work(share, shares); });
    work(0, shares);
}
