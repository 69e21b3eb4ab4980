CREATE TABLE users (
    id TEXT PRIMARY KEY, login TEXT NOT NULL UNIQUE, number INTEGER NOT NULL, device_key TEXT NOT NULL, current_look INTEGER NOT NULL DEFAULT 0, name TEXT NOT NULL DEFAULT '') STRICT;
INSERT INTO "users" VALUES('user-1','anna',1,'key',0,'anna');
CREATE TABLE lives (
    id INTEGER PRIMARY KEY AUTOINCREMENT, owner TEXT NOT NULL REFERENCES users (id), title TEXT NOT NULL, close_time INTEGER,
    likes INTEGER NOT NULL DEFAULT 0, begin_time INTEGER, test INTEGER NOT NULL DEFAULT 0, age_restricted INTEGER NOT NULL DEFAULT 0, game INTEGER NOT NULL DEFAULT 0, guests_limit INTEGER NOT NULL DEFAULT 0, random_collab INTEGER NOT NULL DEFAULT 0, custom_rtmp INTEGER NOT NULL DEFAULT 0, client_rendering INTEGER NOT NULL DEFAULT 1, topic INTEGER NOT NULL DEFAULT 0, stream_key TEXT NOT NULL DEFAULT '', password_hash TEXT NOT NULL DEFAULT '') STRICT;
INSERT INTO "lives" VALUES(1,'user-1','Old live',1700000000000,3,1700000000000,0,0,0,0,0,0,1,0,'','');
CREATE TABLE anglers (user TEXT PRIMARY KEY REFERENCES users (id), angler TEXT NOT NULL) STRICT;
CREATE TABLE avatar_images (
    user TEXT NOT NULL REFERENCES users (id), kind TEXT NOT NULL, look INTEGER NOT NULL, id INTEGER NOT NULL, layer INTEGER NOT NULL,
    file BLOB NOT NULL, is_new INTEGER NOT NULL, PRIMARY KEY (user, kind, look, id, layer)) STRICT;
CREATE TABLE balances (
    user TEXT NOT NULL REFERENCES users (id), currency TEXT NOT NULL, amount INTEGER NOT NULL CHECK (amount >= 0),
    PRIMARY KEY (user, currency)) STRICT;
INSERT INTO "balances" VALUES('user-1','coin',1234);
CREATE TABLE bans (
    live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), frame TEXT NOT NULL, PRIMARY KEY (live, user)) STRICT;
CREATE TABLE blocks (user TEXT NOT NULL REFERENCES users (id), target TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (user, target)) STRICT;
CREATE TABLE captions (id INTEGER PRIMARY KEY, prefix TEXT NOT NULL, png BLOB NOT NULL) STRICT;
CREATE TABLE coin_orders (user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, PRIMARY KEY (user, request)) STRICT;
CREATE TABLE creator_items (id INTEGER PRIMARY KEY, maker TEXT NOT NULL REFERENCES users (id), item BLOB NOT NULL) STRICT;
CREATE TABLE descriptions (user TEXT PRIMARY KEY REFERENCES users (id), text TEXT NOT NULL) STRICT;
CREATE TABLE drawn_answers (
    id INTEGER PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, answer BLOB NOT NULL, UNIQUE (user, request)
) STRICT;
INSERT INTO "drawn_answers" VALUES(1,'user-1','7',X'0801');
CREATE TABLE first_sales (user TEXT PRIMARY KEY REFERENCES users (id), ends INTEGER NOT NULL) STRICT;
CREATE TABLE fishing_maintenance (type INTEGER NOT NULL, start_time INTEGER NOT NULL, end_time INTEGER NOT NULL) STRICT;
CREATE TABLE fishing_replies (user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, reply TEXT NOT NULL, PRIMARY KEY (user, request)) STRICT;
INSERT INTO "fishing_replies" VALUES('user-1','7','{"success":true}');
CREATE TABLE fishing_scores (
    ranking TEXT NOT NULL, season INTEGER NOT NULL, user TEXT NOT NULL REFERENCES users (id), score INTEGER NOT NULL,
    PRIMARY KEY (ranking, season, user)) STRICT;
CREATE TABLE form_answers (user TEXT NOT NULL REFERENCES users (id), form INTEGER NOT NULL, answers BLOB NOT NULL, PRIMARY KEY (user, form)) STRICT;
CREATE TABLE form_calendar (id INTEGER PRIMARY KEY, began INTEGER NOT NULL) STRICT;
CREATE TABLE form_pictures (key TEXT PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), section INTEGER NOT NULL, file BLOB NOT NULL) STRICT;
CREATE TABLE furniture (user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, count INTEGER NOT NULL, PRIMARY KEY (user, id)) STRICT;
CREATE TABLE gacha_draws (
    id INTEGER PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), gacha INTEGER NOT NULL, settled INTEGER NOT NULL) STRICT;
CREATE TABLE gacha_prizes (
    draw INTEGER NOT NULL REFERENCES gacha_draws (id), place INTEGER NOT NULL, drawn INTEGER NOT NULL, kept INTEGER NOT NULL,
    duplicated INTEGER NOT NULL, guarantee INTEGER NOT NULL, PRIMARY KEY (draw, place)) STRICT;
CREATE TABLE gacha_sales (user TEXT NOT NULL REFERENCES users (id), offer TEXT NOT NULL) STRICT;
CREATE TABLE gift_orders (sender TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, PRIMARY KEY (sender, request)) STRICT;
CREATE TABLE guests (
    turn INTEGER PRIMARY KEY AUTOINCREMENT, live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id),
    state INTEGER NOT NULL, forced INTEGER NOT NULL, UNIQUE (live, user)) STRICT;
CREATE TABLE items (
    user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, color TEXT NOT NULL, acquired_at TEXT NOT NULL,
    PRIMARY KEY (user, id, color)) STRICT;
CREATE TABLE looks (
    user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, look TEXT NOT NULL, PRIMARY KEY (user, id)) STRICT;
INSERT INTO "looks" VALUES('user-1',0,'{"id":0,"base_body":"M001","parts_sets":[]}');
CREATE TABLE mission_claims (user TEXT NOT NULL REFERENCES users (id), day TEXT NOT NULL, mission INTEGER NOT NULL, PRIMARY KEY (user, day, mission)) STRICT;
CREATE TABLE moderators (owner TEXT NOT NULL REFERENCES users (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (owner, user)) STRICT;
CREATE TABLE partner_accounts (name TEXT PRIMARY KEY, folder TEXT NOT NULL, id_hash TEXT NOT NULL DEFAULT '') STRICT;
CREATE TABLE partner_tokens (hash TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES partner_accounts (name)) STRICT;
CREATE TABLE payments (
    user TEXT NOT NULL REFERENCES users (id), currency TEXT NOT NULL, amount INTEGER NOT NULL, reason TEXT NOT NULL,
    time INTEGER NOT NULL) STRICT;
CREATE TABLE portraits (user TEXT PRIMARY KEY REFERENCES users (id), version TEXT NOT NULL, png BLOB NOT NULL) STRICT;
CREATE TABLE received_gifts (
    live INTEGER NOT NULL REFERENCES lives (id), number INTEGER NOT NULL, gift INTEGER NOT NULL,
    sender TEXT NOT NULL REFERENCES users (id), sender_name TEXT NOT NULL, PRIMARY KEY (live, number)) STRICT;
CREATE TABLE rooms (id INTEGER PRIMARY KEY AUTOINCREMENT, user TEXT NOT NULL REFERENCES users (id), current INTEGER NOT NULL, placements BLOB NOT NULL) STRICT;
CREATE TABLE schema_steps (name TEXT PRIMARY KEY) STRICT;
INSERT INTO "schema_steps" VALUES('lives-0');
INSERT INTO "schema_steps" VALUES('looks-0');
INSERT INTO "schema_steps" VALUES('portraits-0');
INSERT INTO "schema_steps" VALUES('users-0');
INSERT INTO "schema_steps" VALUES('avatar-images-1');
INSERT INTO "schema_steps" VALUES('coin-sales-1');
INSERT INTO "schema_steps" VALUES('creator-items-1');
INSERT INTO "schema_steps" VALUES('fishing-1');
INSERT INTO "schema_steps" VALUES('form-pictures-1');
INSERT INTO "schema_steps" VALUES('forms-1');
INSERT INTO "schema_steps" VALUES('gacha-1');
INSERT INTO "schema_steps" VALUES('gacha-till-1');
INSERT INTO "schema_steps" VALUES('games-1');
INSERT INTO "schema_steps" VALUES('gifts-1');
INSERT INTO "schema_steps" VALUES('lives-1');
INSERT INTO "schema_steps" VALUES('lives-scope-1');
INSERT INTO "schema_steps" VALUES('missions-1');
INSERT INTO "schema_steps" VALUES('partner-1');
INSERT INTO "schema_steps" VALUES('profiles-1');
INSERT INTO "schema_steps" VALUES('rooms-1');
INSERT INTO "schema_steps" VALUES('sign-up-1');
INSERT INTO "schema_steps" VALUES('uploads-1');
INSERT INTO "schema_steps" VALUES('users-1');
INSERT INTO "schema_steps" VALUES('wallet-1');
INSERT INTO "schema_steps" VALUES('fishing-2');
INSERT INTO "schema_steps" VALUES('games-2');
INSERT INTO "schema_steps" VALUES('gifts-2');
INSERT INTO "schema_steps" VALUES('lives-2');
INSERT INTO "schema_steps" VALUES('fishing-3');
INSERT INTO "schema_steps" VALUES('lives-3');
INSERT INTO "schema_steps" VALUES('lives-4');
INSERT INTO "schema_steps" VALUES('drawn-answers-1');
INSERT INTO "schema_steps" VALUES('coin-sales-2');
INSERT INTO "schema_steps" VALUES('games-3');
CREATE TABLE scores (
    game INTEGER NOT NULL, live INTEGER NOT NULL, board TEXT NOT NULL, user TEXT NOT NULL REFERENCES users (id), score INTEGER NOT NULL,
    PRIMARY KEY (game, live, board, user)
) STRICT;
INSERT INTO "scores" VALUES(1,0,'score','user-1',12);
CREATE TABLE sign_ups (user TEXT PRIMARY KEY REFERENCES users (id), preset TEXT NOT NULL) STRICT;
CREATE TABLE uploads (path TEXT PRIMARY KEY, file BLOB NOT NULL) STRICT;
CREATE TABLE viewers (
    live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (live, user)) STRICT;
CREATE INDEX fishing_scores_by_score ON fishing_scores (ranking, season, score DESC, user);
CREATE INDEX gacha_draws_of_user ON gacha_draws (user);
CREATE INDEX payments_of_user ON payments (user, currency);
CREATE INDEX lives_by_close_time ON lives (close_time);
DELETE FROM "sqlite_sequence";
INSERT INTO "sqlite_sequence" VALUES('lives',1);
