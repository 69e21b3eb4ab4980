CREATE TABLE users (
    id TEXT PRIMARY KEY, name TEXT NOT NULL UNIQUE, number INTEGER NOT NULL, device_key TEXT NOT NULL, coin INTEGER NOT NULL,
    current_look INTEGER NOT NULL DEFAULT 0) STRICT;
CREATE TABLE sessions (token_hash TEXT PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id)) STRICT;
CREATE TABLE looks (
    user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, look TEXT NOT NULL, PRIMARY KEY (user, id)) STRICT;
CREATE TABLE items (
    user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, color TEXT NOT NULL, acquired_at TEXT NOT NULL,
    PRIMARY KEY (user, id, color)) STRICT;
CREATE TABLE lives (
    id INTEGER PRIMARY KEY AUTOINCREMENT, owner TEXT NOT NULL REFERENCES users (id), title TEXT NOT NULL, close_time INTEGER,
    likes INTEGER NOT NULL DEFAULT 0) STRICT;
CREATE TABLE viewers (
    live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (live, user)) STRICT;
INSERT INTO users VALUES ('user-1', 'anna', 1, 'key', 1234, 0);
INSERT INTO sessions VALUES ('hash', 'user-1');
INSERT INTO looks VALUES ('user-1', 0, '{"id":0,"base_body":"M001","parts_sets":[]}');
INSERT INTO lives VALUES (1, 'user-1', 'Old live', 1700000000000, 3);
