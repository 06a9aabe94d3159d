/*
 * Holds the Lua script that turns a design table into records and answers queries on them. On the
 * first query for a path, ensure_table_cache requires the module, and make_refs builds a record
 * for each row and, for each column, an index from values to records. The result stays in
 * hooks.cache until remove_cache or clear_cache drops it. find goes by the type of its argument: a
 * table is looked up in the column indexes, a function is tried on the records one by one, and
 * anything else is taken as the key of a row.
 */
#include "framework/data/lua/LuaDataCenterCode.h"

namespace Varnis {

const char* const LuaDataCenterCode = R"lua(
if __globalhooks_datacenter then
    print("__globalhooks_datacenter already exists")
    return
end
print("create __globalhooks_datacenter")

local hooks = {cache = {}, cache_source = {}, path_prefix = ""}
__globalhooks_datacenter = hooks

-- The metatable of all records, and of the table that holds those of one path. It guards fields that are not
-- there yet.
local readonly_mt = {}
readonly_mt.__index = readonly_mt

function readonly_mt:HasWriteAccess(key)
    if rawget(self, "_readwrite_access_") == true then return true end
    if not hooks.enable_readonly then
        print("try set readonly field", key)
        return true
    end
    local path = rawget(self, "_mt_parent_path")
    local entry = path and hooks.cache[path]
    return entry and rawget(entry.contents, "_readwrite_access_") or false
end

function readonly_mt:EnableWriteAccess(value)
    rawset(self, "_readwrite_access_", value)
end

function readonly_mt:__newindex(key, value)
    if not readonly_mt.HasWriteAccess(self, key) then
        error("attempt to update a read-only table . you must call EnableWriteAccess first", 2)
    end
    rawset(self, key, value)
end

local function gen_table(row, header, path)
    local record = {}
    local count = 0
    for i, cell in ipairs(row) do
        if header[i] ~= nil then record[header[i]] = cell end
        count = i
    end
    if count < #row then
        local position = 1
        for key in pairs(row) do
            if key ~= position then
                error(string.format("%s -- %s is nil", key, header[position]))
            end
            position = position + 1
        end
    end
    record._mt_parent_path = path
    return setmetatable(record, readonly_mt)
end

local function make_refs(tb, path)
    local header = tb._key_ or tb[1]
    local contents = {}
    for key, row in pairs(tb) do
        local is_row
        if tb._key_ then is_row = key ~= "_key_" else is_row = key > 1 end
        if is_row then contents[key] = gen_table(row, header, path) end
    end

    local refs, names = {}, {}
    for i, name in ipairs(header) do
        local index = {}
        for _, record in pairs(contents) do
            local value = rawget(record, name)
            local records = index[value]
            if not records then
                records = {}
                index[value] = records
            end
            records[#records + 1] = record
        end
        refs[name] = index
        names[i] = name
    end
    return {contents = setmetatable(contents, readonly_mt), refs = refs, _key_ = names}
end

local function ensure_table_cache(path)
    if hooks.cache[path] then return hooks.cache[path] end
    local name = hooks.path_prefix .. path
    local is_loaded, source = pcall(require, name)
    if not is_loaded then
        print("require error", source)
        return nil
    end
    hooks.cache[path] = make_refs(source, path)
    if hooks.store_source then
        hooks.cache_source[path] = source
    else
        package.loaded[name] = nil
    end
    return hooks.cache[path]
end

-- The records under all values that the condition, a value or a predicate, accepts.
local function matches(index, condition)
    if type(condition) ~= "function" then return index[condition] or {} end
    local found = {}
    for value, records in pairs(index) do
        if condition(value) then table.move(records, 1, #records, #found + 1, found) end
    end
    return found
end

local function find_by_columns(tb, conditions, limit_count)
    if next(conditions) == nil then return tb.contents end
    local first
    local others = {}
    for column, condition in pairs(conditions) do
        local index = tb.refs[column]
        if not index then
            print("key not found", column)
        elseif not first then
            first = matches(index, condition)
        else
            local set = {}
            for _, record in ipairs(matches(index, condition)) do set[record] = true end
            others[#others + 1] = set
        end
    end

    local found = {}
    for _, record in ipairs(first or {}) do
        if limit_count and #found >= limit_count then break end
        local is_in_all = true
        for _, set in ipairs(others) do is_in_all = is_in_all and set[record] end
        if is_in_all then found[#found + 1] = record end
    end
    return found
end

local function find_by_predicate(tb, predicate, limit_count)
    local found = {}
    for key, record in pairs(tb.contents) do
        if key ~= "_readwrite_access_" and predicate(record) then
            found[#found + 1] = record
            if limit_count and #found >= limit_count then break end
        end
    end
    return found
end

function hooks.find(path, find_key, limit_count)
    local tb = ensure_table_cache(path)
    if find_key == nil then return nil end
    if not tb then error("no table " .. path) end
    if type(find_key) == "table" then return find_by_columns(tb, find_key, limit_count) end
    if type(find_key) == "function" then return find_by_predicate(tb, find_key, limit_count) end
    return rawget(tb.contents, find_key)
end

-- Functions of other systems give true and then their result. The copy of `find_key` has functions that give
-- only that.
function hooks.adopt(find_key)
    if type(find_key) == "function" then
        return function(value) return (select(2, find_key(value))) end
    end
    if type(find_key) ~= "table" then return find_key end
    local conditions = {}
    for column, condition in pairs(find_key) do conditions[column] = hooks.adopt(condition) end
    return conditions
end

function hooks.remove_cache(path)
    hooks.cache[path] = nil
end

function hooks.clear_cache()
    hooks.cache = {}
    hooks.cache_source = {}
end

function hooks.get_source(path)
    if hooks.cache_source[path] == nil then ensure_table_cache(path) end
    return hooks.cache_source[path]
end

function hooks.pre_load(path)
    ensure_table_cache(path)
end
)lua";

}  // namespace Varnis
