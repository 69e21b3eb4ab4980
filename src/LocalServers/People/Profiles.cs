namespace Tesmira.LocalServers;

/// <summary>What users say about themselves, and whom they have blocked.</summary>
[Schema(
    "profiles-1",
    """
        CREATE TABLE descriptions (user TEXT PRIMARY KEY REFERENCES users (id), text TEXT NOT NULL) STRICT;
        CREATE TABLE blocks (user TEXT NOT NULL REFERENCES users (id), target TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (user, target)) STRICT;
        """
)]
internal sealed class Profiles(Database database)
{
    private const int MaxDescriptionLength = 500;

    /// <summary>Further line breaks become spaces, so that no description fills the windows of others.</summary>
    private const int MaxDescriptionLines = 8;

    /// <summary>Raised with the user, the one whom they blocked or unblocked, and whether that one is blocked now.</summary>
    public event Action<User, User, bool>? BlockChanged;

    public string DescriptionOf(string user) =>
        database
            .Read(connection => connection.Select("SELECT text FROM descriptions WHERE user = ?1", row => row.GetString(0), user))
            .FirstOrDefault("");

    public void Describe(string user, string description)
    {
        if (description.Length > MaxDescriptionLength)
            throw new RefusedException(ErrorCode.NotUnderstood, $"A description has at most {MaxDescriptionLength} characters.");
        var lines = description.Split('\n', MaxDescriptionLines).Select(UserText.Clean).Where(static line => line != "");
        database.Write(connection => connection.Execute("INSERT OR REPLACE INTO descriptions VALUES (?1, ?2)", user, string.Join('\n', lines)));
    }

    public IReadOnlyList<string> BlockedBy(string user) =>
        database.Read(connection => connection.Select("SELECT target FROM blocks WHERE user = ?1 ORDER BY rowid", row => row.GetString(0), user));

    /// <summary>Whether either of the two has blocked the other.</summary>
    public bool HaveBlocked(string user, string other) =>
        database
            .Read(connection => connection.Select("SELECT 1 FROM blocks WHERE (user, target) IN ((?1, ?2), (?2, ?1))", _ => true, user, other))
            .Count > 0;

    public void SetBlocked(User user, User target, bool isBlocked)
    {
        if (user.Id == target.Id)
            throw new RefusedException(ErrorCode.NotUnderstood, "Nobody can block themselves.");
        database.Write(connection =>
            connection.Execute(
                isBlocked ? "INSERT OR IGNORE INTO blocks VALUES (?1, ?2)" : "DELETE FROM blocks WHERE user = ?1 AND target = ?2",
                user.Id,
                target.Id
            )
        );
        BlockChanged?.Invoke(user, target, isBlocked);
    }
}
