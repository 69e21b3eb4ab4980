namespace Tesmira.LocalServers;

/// <summary>These servers have no follows: two users are friends if they have watched each other's lives.</summary>
internal static class Friendships
{
    /// <summary>Selects the ids of the friends of the user ?1.</summary>
    public const string FriendsSql = """
        SELECT user FROM viewers JOIN lives ON lives.id = live WHERE owner = ?1 AND user <> ?1
        INTERSECT SELECT owner FROM viewers JOIN lives ON lives.id = live WHERE user = ?1 ORDER BY 1
        """;
}
