namespace Tesmira.LocalServers;

/// <summary>
/// Who has called whom and hasn't been answered yet. It is kept until the called user has declined, has read of it, or has met the caller in a talk, so that
/// they also find it if their program was closed.
/// </summary>
[Schema(
    "talk-1",
    """
        CREATE TABLE missed_calls (
            user TEXT NOT NULL REFERENCES users (id), caller TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (user, caller)) STRICT;
        """
)]
internal sealed class MissedCalls(Database database)
{
    /// <summary>The callers, the latest last.</summary>
    public IReadOnlyList<string> Of(string user) =>
        database.Read(connection =>
            connection.Select("SELECT caller FROM missed_calls WHERE user = ?1 ORDER BY rowid", row => row.GetString(0), user)
        );

    public void Add(string caller, IEnumerable<string> callees) =>
        database.Write(connection =>
        {
            foreach (var callee in callees)
                connection.Execute("INSERT OR REPLACE INTO missed_calls VALUES (?1, ?2)", callee, caller);
        });

    public void Forget(string user, IEnumerable<string> callers) =>
        database.Write(connection =>
        {
            foreach (var caller in callers)
                connection.Execute("DELETE FROM missed_calls WHERE user = ?1 AND caller = ?2", user, caller);
        });
}
