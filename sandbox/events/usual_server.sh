#!/usr/bin/env bash
# Starts the npm package socket.io in FOLDER (installed there once) and writes its port to FILE. Stops by itself.
set -eu
mkdir -p "$1"
cd "$1"
[ -d node_modules/socket.io ] || npm install --loglevel=error --no-audit --no-fund socket.io@4 >/dev/null
cat >server.js <<'JS'
const { Server } = require("socket.io");
const http = require("http").createServer();
const io = new Server(http, { pingInterval: 300, pingTimeout: 300, transports: ["websocket"] });
let pings = 0;
io.engine.on("connection", (link) => link.on("heartbeat", () => pings++));
io.on("connection", (link) => {
  link.on("ECHO", (data, ack) => { link.emit("ECHO", data); if (ack) ack("took"); });
  link.on("PINGED", (ack) => ack(pings > 0 ? "pinged" : "no"));
  link.on("DROP", () => link.conn.close());
  link.on("STOP", () => process.exit(0));
});
http.listen(0, "127.0.0.1", () => {
  const fs = require("fs");
  fs.writeFileSync(process.argv[2] + ".new", String(http.address().port));
  fs.renameSync(process.argv[2] + ".new", process.argv[2]);
});
setTimeout(() => process.exit(0), 60000);
JS
node server.js "$2" >/dev/null 2>&1 &
