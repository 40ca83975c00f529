-- Test fixture: a database from before migrations were recorded by name.
CREATE TABLE secrets (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT, WITHOUT ROWID;

CREATE TABLE accounts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  username TEXT NOT NULL,
  username_key TEXT NOT NULL UNIQUE,
  email_key TEXT NOT NULL UNIQUE,
  password TEXT NOT NULL,
  token_generation INTEGER NOT NULL DEFAULT 1,
  active_pet_id INTEGER REFERENCES pets ON DELETE SET NULL,
  active_pet_revision INTEGER NOT NULL DEFAULT 0,
  active_pet_changed_at INTEGER
) STRICT;

CREATE TABLE account_records (
  account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  topic TEXT NOT NULL,
  record TEXT NOT NULL,
  PRIMARY KEY (account_id, topic)
) STRICT, WITHOUT ROWID;

CREATE TABLE pets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  revision INTEGER NOT NULL,
  saved_at INTEGER NOT NULL,
  authority TEXT NOT NULL,
  state TEXT NOT NULL
) STRICT;
CREATE INDEX pets_of_account ON pets (account_id);

CREATE TABLE trainings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
  challenge TEXT NOT NULL
) STRICT;
CREATE INDEX trainings_of_pet ON trainings (pet_id);

CREATE TABLE album_unlocks (
  id INTEGER PRIMARY KEY,
  account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  roster_id TEXT NOT NULL,
  species TEXT NOT NULL,
  UNIQUE (account_id, roster_id, species)
) STRICT;

CREATE TABLE presentations (
  account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  key TEXT NOT NULL,
  PRIMARY KEY (account_id, key)
) STRICT, WITHOUT ROWID;

CREATE TABLE kept_answers (
  account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
  key TEXT NOT NULL,
  request TEXT NOT NULL,
  answer TEXT NOT NULL,
  answered_at INTEGER NOT NULL,
  PRIMARY KEY (account_id, key)
) STRICT;

INSERT INTO accounts (username, username_key, email_key, password) VALUES ('Mira', 'mira', 'mira@example.org', 'hash');
INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 4, 0, '{}', '{"name":"Tuffip"}');
PRAGMA user_version = 1;
