/*
 * Builds point sets by searching those already held before each insertion, so points keep the
 * order of their first arrival.
 */
#include "rules/Spoint.h"

bool Spoint::xinsert(const bpoint& point) {
    if (xfind(point))
        return false;
    push_back(point);
    return true;
}

Spoint Spoint::operator+(const Spoint& other) const {
    // This set goes in first, so its values win over the other's.
    Spoint sum;
    for (const Spoint* points : {this, &other})
        for (const bpoint& point : *points)
            sum.xinsert(point);
    return sum;
}

Spoint Spoint::operator-(const Spoint& other) const {
    Spoint rest;
    for (const bpoint& point : *this)
        if (!other.xfind(point))
            rest.xinsert(point);
    return rest;
}
