/*
 * Keeps each user's looks as JSON rows numbered from 0 without gaps, and which of them the user
 * wears, in users.current_look. The id stands both in the row and inside the JSON, so code that
 * moves a look must change both. Select, Save and Delete go through Change, which counts the looks
 * in the same write; Replace rewrites the whole list. Looks from a client pass Check before Put
 * stores them. The key, unlike the id, stays with a look when it moves, and LookChanges matches
 * looks by it.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>The looks that each user saved. A look's id is its index in the list.</summary>
[Schema(
    "looks-0",
    """
        CREATE TABLE IF NOT EXISTS looks (
            user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, look TEXT NOT NULL, PRIMARY KEY (user, id)) STRICT;
        CREATE TABLE IF NOT EXISTS items (
            user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, color TEXT NOT NULL, acquired_at TEXT NOT NULL,
            PRIMARY KEY (user, id, color)) STRICT;
        """
)]
[Schema("looks-1", "UPDATE looks SET look = json_set(look, '$.key', lower(hex(randomblob(16)))) WHERE look ->> '$.key' IS NULL")]
internal sealed class Looks(Database database, Catalogue catalogue, CreatorItems creatorItems)
{
    private const int MaxLooks = 100;

    /// <summary>
    /// Colour numbers as text, as the items table holds them.
    /// </summary>
    private static readonly string[] AllColors = [.. Enumerable.Range(1, 10).Select(color => $"{color}")];

    /// <summary>
    /// The user must have a row in users, or First throws. A user without looks gets an empty
    /// array.
    /// </summary>
    public (JsonArray All, int Current) Of(string user) =>
        database.Read(connection =>
        {
            var all = connection.Select("SELECT look FROM looks WHERE user = ?1 ORDER BY id", row => JsonNode.Parse(row.GetString(0)), user);
            return (new JsonArray([.. all]), connection.Select("SELECT current_look FROM users WHERE id = ?1", row => row.GetInt32(0), user).First());
        });

    /// <summary>The look in which everybody sees this user; null if there is none.</summary>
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

    /// <summary>The ids of the looks that show the user: the one they wear, and those that they made. No two of them look the same.</summary>
    public IEnumerable<int> OwnFiguresOf(string user)
    {
        // Figures leave out name, id and key, so a ready-made look that was only renamed still
        // counts as ready-made.
        var readyMade = catalogue.FirstLooks.Select(static look => JsonSerializer.Deserialize<Look>(look, Calls.Format)!.Figure).ToHashSet();
        var (all, current) = Of(user);
        // The worn look is sorted to the front because DistinctBy keeps the first of equals. If
        // looks 1 and 2 have the same figure and the user wears 2, the result has 2 and not 1.
        return all.Select(static look => look.Deserialize<Look>(Calls.Format)!)
            .Where(look => look.Id == current || !readyMade.Contains(look.Figure))
            .OrderByDescending(look => look.Id == current)
            .DistinctBy(static look => look.Figure)
            .Select(static look => look.Id);
    }

    /// <summary>
    /// A row for hair, eyes or eyebrows becomes ten entries with the same date, one for each
    /// colour. Other items, those of creators included, keep the colour of their row.
    /// </summary>
    public JsonArray ItemsOf(string user) =>
        new([
            .. from owned in database.Read(connection =>
                connection.Select(
                    "SELECT id, color, acquired_at FROM items WHERE user = ?1 ORDER BY id, color",
                    row => (Id: row.GetInt32(0), Color: row.GetString(1), At: row.GetString(2)),
                    user
                )
            )
            from color in catalogue.IsFreelyColored(owned.Id) ? AllColors : [owned.Color]
            select new JsonObject
            {
                ["id"] = owned.Id,
                ["color"] = color,
                ["acquired_at"] = owned.At,
            },
        ]);

    public void Select(string user, int id) => Change(user, (_, count) => CheckId(id, count), id);

    /// <summary>Saves the look at its id; the next free id adds one.</summary>
    public void Save(string user, Look look) =>
        Change(
            user,
            (connection, count) =>
            {
                // With 3 looks, ids 0 to 3 pass, and 3 adds a look. With 100, only 0 to 99 pass,
                // so a full list can be changed but not extended.
                CheckId(look.Id, Math.Min(count + 1, MaxLooks));
                Check(connection, user, look);
                Put(connection, user, look);
            }
        );

    /// <summary>Replaces the whole list, or only what has changed in it, and selects a look.</summary>
    /// <param name="changes">Null from programs that don't know what they have changed.</param>
    public void Replace(string user, IReadOnlyList<Look> looks, int current, LookChanges? changes) =>
        database.Write(connection =>
        {
            // Also refuses an empty list, since no index fits it, and makes looks[current] below
            // valid.
            CheckId(current, looks.Count);
            if (looks.Index().Any(static entry => entry.Item.Id != entry.Index))
                throw new RefusedException(ErrorCode.LookRefused, "A look's id is its place in the list.");
            var selected = looks[current];
            // Stays empty for a full replacement, so that every look is checked further down.
            var stored = changes is null ? [] : StoredFor(connection, user);
            if (changes is not null)
            {
                looks = changes.ApplyTo(stored, looks, selected);
                // Merging can move the selected look. With A, B and C stored, and A and a changed
                // C sent, C has index 1 in the request but 2 in the merged list.
                current = looks.ToList().FindIndex(look => look.Key == selected.Key);
            }
            // Comes after the merge, which can make the list longer than the one sent: 100 stored
            // looks and one new one make 101 and are refused.
            if (looks.Count > MaxLooks)
                throw new RefusedException(ErrorCode.LookRefused, $"A user has 1 to {MaxLooks} looks.");
            // All rows go first, since a shorter list would otherwise leave old rows behind its
            // end.
            connection.Execute("DELETE FROM looks WHERE user = ?1", user);
            foreach (var (id, look) in looks.Index())
            {
                // Records compare their lists by reference, so this finds the very objects that
                // ApplyTo took over from stored. They were checked when they were saved; looks
                // from the request are checked now.
                if (!stored.Contains(look))
                    Check(connection, user, look);
                // The merged looks still carry their old ids, so each gets its new place.
                Put(connection, user, look with { Id = id });
            }
            return connection.Execute("UPDATE users SET current_look = ?2 WHERE id = ?1", user, current);
        });

    /// <summary>Removes the look. Those after it move up, and their ids change with them.</summary>
    public void Delete(string user, int id) =>
        Change(
            user,
            (connection, count) =>
            {
                CheckId(id, count);
                if (count == 1)
                    throw new RefusedException(ErrorCode.LookRefused, "The last look stays.");
                // Deleting look 1 of 4 turns 2 into 1 and 3 into 2. A user who wore 3 then wears
                // 2, the same look.
                connection.Execute("DELETE FROM looks WHERE user = ?1 AND id = ?2", user, id);
                // In ascending order, so that each id is free when the next look takes it.
                for (var index = id; index < count - 1; index++)
                    connection.Execute(
                        "UPDATE looks SET id = ?2, look = json_set(look, '$.id', ?2) WHERE user = ?1 AND id = ?3",
                        user,
                        index,
                        index + 1
                    );
                // The user goes on wearing the same look. If it was deleted, they wear the next one, or the new last.
                connection.Execute("UPDATE users SET current_look = MIN(current_look - (current_look > ?2), ?3) WHERE id = ?1", user, id, count - 2);
            }
        );

    /// <summary>
    /// Runs the change with the number of looks before it, then selects current if one is given. A
    /// refusal in the change throws before the selection is touched.
    /// </summary>
    private void Change(string user, Action<SqliteConnection, int> change, int? current = null) =>
        database.Write(connection =>
        {
            change(connection, connection.Select("SELECT COUNT(*) FROM looks WHERE user = ?1", row => row.GetInt32(0), user)[0]);
            return current is { } id ? connection.Execute("UPDATE users SET current_look = ?2 WHERE id = ?1", user, id) : 0;
        });

    /// <summary>
    /// The count is an exclusive limit, so with a count of 0 every id is refused.
    /// </summary>
    private static void CheckId(int id, int count)
    {
        if (id < 0 || id >= count)
            throw new RefusedException(ErrorCode.LookRefused, $"There is no look {id}.");
    }

    /// <summary>Refuses items that don't exist or that the user doesn't own.</summary>
    private void Check(SqliteConnection connection, string user, Look look)
    {
        if (look.BaseBody is not ("F001" or "M001"))
            throw new RefusedException(ErrorCode.LookRefused, $"There is no body {look.BaseBody}.");
        if (!look.IsWithinBounds())
            throw new RefusedException(ErrorCode.LookRefused, "A name, colour or number of this look is out of bounds.");
        // IsFree comes first and throws for an item that neither the catalogue nor the creators
        // know, so ownership is looked up only for items that exist and are not free.
        foreach (var item in look.PartsSets)
            if (!IsFree(item.Id) && !Owns(connection, user, item.Id))
                throw new RefusedException(ErrorCode.LookRefused, $"Item {item.Id} does not belong to you.");
    }

    /// <summary>
    /// Gives a look without a key a new one of 32 hex digits, the form that the schema step gives
    /// old rows and the longest that IsWithinBounds accepts.
    /// </summary>
    private static void Put(SqliteConnection connection, string user, Look look)
    {
        var keyed = look with { Key = look.Key ?? $"{Guid.NewGuid():N}" };
        connection.Execute("INSERT OR REPLACE INTO looks VALUES (?1, ?2, ?3)", user, look.Id, keyed.ToJson().ToJsonString());
    }

    /// <summary>
    /// In order of id, because ApplyTo keeps this order and the new ids follow from it.
    /// </summary>
    private static List<Look> StoredFor(SqliteConnection connection, string user) =>
        connection.Select(
            "SELECT look FROM looks WHERE user = ?1 ORDER BY id",
            static row => JsonSerializer.Deserialize<Look>(row.GetString(0), Calls.Format)!,
            user
        );

    /// <summary>
    /// Contains must come first, as catalogue.IsFree throws for ids that it lacks.
    /// </summary>
    private bool IsFree(int item) =>
        catalogue.Contains(item)
            ? catalogue.IsFree(item)
            : (creatorItems.Find(item) ?? throw new RefusedException(ErrorCode.LookRefused, $"There is no item {item}.")).Type == "Free";

    /// <summary>
    /// A row in any colour is enough.
    /// </summary>
    private static bool Owns(SqliteConnection connection, string user, int item) =>
        connection.Select("SELECT 1 FROM items WHERE user = ?1 AND id = ?2", _ => true, user, item).Count > 0;
}
