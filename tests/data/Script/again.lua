starts = starts + 1
pause(waits)
-- The buffer of a replacement takes much of the stack.
string.gsub("x", "x", function() MM.REG("again.lua") end)
