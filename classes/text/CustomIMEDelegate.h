#pragma once

namespace mirel2d {
class TextField;
}

/// For screens that host a CTextField: hears its label take the keyboard and give it up.
class CustomIMEDelegate {
public:
    virtual ~CustomIMEDelegate() = default;

    virtual void TextFieldAttachWithIME(mirel2d::TextField* /*sender*/) {}
    virtual void TextFieldDetachWithIME(mirel2d::TextField* /*sender*/) {}
};
