/*
 * Stores each follow as a pair of user ids and answers who follows whom from that table. Two rules
 * together keep blocked users apart: Follow refuses when Profiles knows a block in either
 * direction, and the trigger deletes existing pairs once a block is inserted. Follow and Unfollow
 * both write through Change, and a new pair raises Followed after the write.
 */
namespace Tesmira.LocalServers;

/// <summary>Who follows whom. It ends both ways when one of the two blocks the other.</summary>
[Schema(
    "profiles-2",
    """
        CREATE TABLE follows (user TEXT NOT NULL REFERENCES users (id), target TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (user, target)) STRICT;
        CREATE INDEX follows_by_target ON follows (target);
        CREATE TRIGGER end_follows AFTER INSERT ON blocks BEGIN
            DELETE FROM follows WHERE (user, target) IN ((NEW.user, NEW.target), (NEW.target, NEW.user));
        END;
        """
)]
internal sealed class Follows(Database database, Profiles profiles)
{
    /// <summary>Raised with a new follower and whom they follow.</summary>
    public event Action<User, User>? Followed;

    /// <summary>
    /// The rowid grows with each insert, so the oldest follow comes first. Following someone again
    /// after unfollowing them puts them at the end.
    /// </summary>
    public IReadOnlyList<string> FollowedBy(string user) => Select("SELECT target FROM follows WHERE user = ?1 ORDER BY rowid", user);

    public IReadOnlyList<string> FollowersOf(string user) => Select("SELECT user FROM follows WHERE target = ?1 ORDER BY rowid", user);

    /// <summary>Those who follow the user and whom the user follows.</summary>
    public IReadOnlyList<string> FriendsOf(string user) => [.. FollowedBy(user).Intersect(FollowersOf(user))];

    public void Follow(User user, User target)
    {
        if (user.Id == target.Id)
            throw new RefusedException(ErrorCode.NotUnderstood, "Nobody can follow themselves.");
        if (profiles.HaveBlocked(user.Id, target.Id))
            throw new RefusedException(ErrorCode.NotUnderstood, "One of the two has blocked the other.", "profile_follow_refused");
        // Following the same user twice inserts nothing, so Change returns false and Followed
        // isn't raised again.
        if (Change("INSERT OR IGNORE INTO follows VALUES (?1, ?2)", user, target))
            Followed?.Invoke(user, target);
    }

    public void Unfollow(User user, User target) => Change("DELETE FROM follows WHERE user = ?1 AND target = ?2", user, target);

    private bool Change(string sql, User user, User target) => database.Write(connection => connection.Execute(sql, user.Id, target.Id)) > 0;

    private List<string> Select(string sql, string user) => database.Read(connection => connection.Select(sql, row => row.GetString(0), user));
}
