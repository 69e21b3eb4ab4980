namespace Tesmira.LocalServers;

/// <summary>The moderators that an owner has appointed for all their lives, and the users who are banned from a live's chat.</summary>
[Schema(
    "lives-4",
    """
        CREATE TABLE moderators (owner TEXT NOT NULL REFERENCES users (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (owner, user)) STRICT;
        CREATE TABLE bans (
            live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), frame TEXT NOT NULL, PRIMARY KEY (live, user)) STRICT;
        """
)]
internal sealed class Moderation(Database database)
{
    public IReadOnlyList<string> ModeratorsOf(string owner) =>
        database.Read(connection => connection.Select("SELECT user FROM moderators WHERE owner = ?1", row => row.GetString(0), owner));

    public bool IsModerator(string owner, string user) => ModeratorsOf(owner).Contains(user);

    /// <summary>The banned users, each with the id of the chat frame that announced the ban.</summary>
    public IReadOnlyList<(string User, string Frame)> BansOf(int live) =>
        database.Read(connection =>
            connection.Select("SELECT user, frame FROM bans WHERE live = ?1", row => (row.GetString(0), row.GetString(1)), live)
        );

    public bool IsBanned(int live, string user) => BansOf(live).Any(ban => ban.User == user);

    // SetModerator and Ban return whether they have changed anything.

    public bool SetModerator(string owner, string user, bool isModerator) =>
        Change(
            isModerator ? "INSERT OR IGNORE INTO moderators VALUES (?1, ?2)" : "DELETE FROM moderators WHERE owner = ?1 AND user = ?2",
            owner,
            user
        );

    public bool Ban(int live, string user, string frame) => Change("INSERT OR IGNORE INTO bans VALUES (?1, ?2, ?3)", live, user, frame);

    public void Unban(int live, string user) => Change("DELETE FROM bans WHERE live = ?1 AND user = ?2", live, user);

    private bool Change(string sql, params object[] values) => database.Write(connection => connection.Execute(sql, values)) > 0;
}
