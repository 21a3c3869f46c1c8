#include "rules/Spoint.h"

bool Spoint::xinsert(const bpoint& point) {
    if (xfind(point))
        return false;
    push_back(point);
    return true;
}

Spoint& Spoint::operator=(const Spoint& other) {
    if (this != &other) {
        clear();
        for (const bpoint& point : other)
            xinsert(point);
    }
    return *this;
}

Spoint& Spoint::operator-=(const Spoint& other) {
    return *this = *this - other;
}

Spoint Spoint::operator+(const Spoint& other) const {
    Spoint sum;
    sum = *this;
    for (const bpoint& point : other)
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
