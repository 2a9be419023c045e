-- Runs in every new state, before native classes and sockets are there. The build encrypts it.

-- What scripts of newer Lua versions expect.
table.unpack = unpack
table.new = require "table.new"
table.clear = require "table.clear"
