-- Each level needs a tenth more than the one before.
local levels = {_key_ = {"Id", "Exp"}}
local exp = 100
for level = 1, 20 do
    levels[level] = {level, exp}
    exp = exp + exp // 10
end
return levels
