/*
 * Stores each look as JSON text in a row keyed by user and id, and the chosen id in the user's own
 * row. Select, Save and Replace all go through Change, which counts the looks and applies the
 * change in one transaction; Delete builds a shorter list and hands it to Replace. The ids of a
 * user's looks must run from 0 without gaps, because the range checks compare an id with the count
 * alone.
 */
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>The looks that each user saved. A look's id is its place in the list.</summary>
public sealed class Looks(Database database, Catalogue catalogue)
{
    private const int MostLooks = 100;

    public (JsonArray All, int Current) Of(string user) =>
        database.Read(connection =>
        {
            // Sorted by id, so that a look's index in the array is its id; Delete relies on this.
            var all = connection.Select("SELECT look FROM looks WHERE user = ?1 ORDER BY id", row => JsonNode.Parse(row.GetString(0)), user);
            // First throws if there is no such user.
            return (new JsonArray([.. all]), connection.Select("SELECT current_look FROM users WHERE id = ?1", row => row.GetInt32(0), user).First());
        });

    /// <summary>The look that anybody sees of this user; null for one who has none.</summary>
    public JsonNode? Current(string user) =>
        database.Read(connection =>
            connection
                .Select(
                    "SELECT look FROM looks JOIN users ON users.id = looks.user AND looks.id = current_look WHERE user = ?1",
                    row => JsonNode.Parse(row.GetString(0)),
                    user
                )
                .FirstOrDefault()
        );

    /// <summary>
    /// An item owned in two colors appears twice, once for each.
    /// </summary>
    public JsonArray ItemsOf(string user) =>
        new([
            .. database.Read(connection =>
                connection.Select(
                    "SELECT id, color, acquired_at FROM items WHERE user = ?1 ORDER BY id, color",
                    row =>
                        (JsonNode)
                            new JsonObject
                            {
                                ["id"] = row.GetInt32(0),
                                ["color"] = row.GetString(1),
                                ["acquired_at"] = row.GetString(2),
                            },
                    user
                )
            ),
        ]);

    public void Select(string user, int id) => Change(user, (_, count) => CheckId(id, count), id);

    /// <summary>Saves the look at its id; the next free id adds one.</summary>
    public void Save(string user, JsonObject look) =>
        Change(
            user,
            (connection, count) =>
            {
                var id = look.Number("id");
                // With 3 looks, the ids 0 to 2 overwrite and 3 adds one. With 100, only 0 to 99
                // pass, so a full list can still be edited but not grow.
                CheckId(id, Math.Min(count + 1, MostLooks));
                Check(connection, user, look);
                Put(connection, user, id, look);
            }
        );

    /// <summary>Puts the whole list in place of the old one.</summary>
    public void Replace(string user, IReadOnlyList<JsonObject> looks, int current) =>
        Change(
            user,
            (connection, _) =>
            {
                if (looks.Count is 0 or > MostLooks)
                    throw new RefusedException(ErrorCode.LookRefused, $"A user has 1 to {MostLooks} looks.");
                // Checked against the new list, not the old count, which this change ignores.
                CheckId(current, looks.Count);
                // The old rows go first, so that a shorter list leaves none behind. If a later
                // look is refused, the exception rolls this back too.
                connection.Execute("DELETE FROM looks WHERE user = ?1", user);
                foreach (var (id, look) in looks.Index())
                {
                    // Keeps the id inside the JSON equal to the row's id, and the ids free of
                    // gaps.
                    if (look.Number("id") != id)
                        throw new RefusedException(ErrorCode.LookRefused, $"The look at place {id} has another id.");
                    Check(connection, user, look);
                    Put(connection, user, id, look);
                }
            },
            current
        );

    /// <summary>Takes the look out; those behind it move up, and so do their ids.</summary>
    public void Delete(string user, int id)
    {
        var (all, current) = Of(user);
        CheckId(id, all.Count);
        all.RemoveAt(id);
        // The ids inside the JSON must follow the new places, or Replace refuses the list.
        foreach (var (place, look) in all.Index())
            look!["id"] = place;
        // With 3 looks and the last one current, deleting look 0 makes 1 current, the same look as
        // before. Deleting look 2 itself also gives 1, now the last. Deleting the only look leaves
        // an empty list, which Replace refuses. Replace also checks every remaining look again.
        Replace(user, [.. all.Select(look => look!.AsObject())], Math.Min(current > id ? current - 1 : current, Math.Max(all.Count - 1, 0)));
    }

    private void Change(string user, Action<SqliteConnection, int> change, int? current = null) =>
        database.Write(connection =>
        {
            // Counts before the change, so the callback sees how many looks there were.
            change(connection, connection.Select("SELECT COUNT(*) FROM looks WHERE user = ?1", row => row.GetInt32(0), user)[0]);
            // Without a new id, the current look stays as it is. The 0 only gives Write a result,
            // which nobody uses.
            return current is { } id ? connection.Execute("UPDATE users SET current_look = ?2 WHERE id = ?1", user, id) : 0;
        });

    /// <summary>
    /// Replaces the row if the user already has this id, which is how Save overwrites a look.
    /// </summary>
    private static void Put(SqliteConnection connection, string user, int id, JsonObject look) =>
        connection.Execute("INSERT OR REPLACE INTO looks VALUES (?1, ?2, ?3)", user, id, look.ToJsonString());

    private static void CheckId(int id, int count)
    {
        if (id < 0 || id >= count)
            throw new RefusedException(ErrorCode.LookRefused, $"There is no look {id}.");
    }

    /// <summary>Nobody wears what does not exist or belongs to somebody else.</summary>
    private void Check(SqliteConnection connection, string user, JsonObject look)
    {
        // TryGetValue also turns away a body that is not a string, instead of throwing another
        // kind of exception.
        if (look["base_body"] is not JsonValue body || !body.TryGetValue(out string? name) || name is not ("F001" or "M001"))
            throw new RefusedException(ErrorCode.LookRefused, "A look needs the body F001 or M001.");
        if (look["parts_sets"] is not JsonArray items)
            throw new RefusedException(ErrorCode.LookRefused, "A look needs its items.");
        foreach (var item in items)
        {
            // An entry that is not an object is read as an empty one.
            var id = (item as JsonObject ?? []).Number("id");
            if (!catalogue.Contains(id))
                throw new RefusedException(ErrorCode.LookRefused, $"There is no item {id}.");
            // Free items need no row. For others, one row with the id is enough, whatever its
            // color.
            if (!catalogue.IsFree(id) && connection.Select("SELECT 1 FROM items WHERE user = ?1 AND id = ?2", _ => true, user, id).Count == 0)
                throw new RefusedException(ErrorCode.LookRefused, $"Item {id} does not belong to you.");
        }
    }
}
