/*
 * Keeps at most one planned maintenance, in the database and in memory, and adds its announcement
 * to replies. The plan is loaded on construction, and both commands replace or clear it through
 * Plan. Announced narrows it to the window from AnnounceTime seconds before the start until the
 * end; IsOn and Announce build on that.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>
/// Stored as a number, so the order must stay. The name goes into replies too: Season gives SEASON
/// and maintenance_season.
/// </summary>
internal enum MaintenanceType
{
    Normal,
    Permanent,
    Season,
}

internal sealed record Maintenance(MaintenanceType Type, DateTimeOffset Start, DateTimeOffset End)
{
    public string TypeName => Type.ToString().ToUpperInvariant();
    public string TextKey => "maintenance_" + Type.ToString().ToLowerInvariant();
}

/// <summary>
/// The next maintenance of the fishing servers: "fishing-maintenance 600 1800" plans one in 600 seconds that lasts 1800, and
/// "fishing-open" calls it off.
/// </summary>
[Schema("fishing-2", "CREATE TABLE fishing_maintenance (type INTEGER NOT NULL, start_time INTEGER NOT NULL, end_time INTEGER NOT NULL) STRICT")]
internal sealed class Maintenances(Database database, FishingTables tables, TimeProvider clock) : IFeature
{
    /// <summary>
    /// Plan swaps the whole immutable record, so a reader on another thread sees the old plan or
    /// the new one, not a mix.
    /// </summary>
    private volatile Maintenance? _planned = database
        .Read(connection =>
            connection.Select(
                "SELECT type, start_time, end_time FROM fishing_maintenance",
                row => new Maintenance(
                    (MaintenanceType)row.GetInt32(0),
                    DateTimeOffset.FromUnixTimeSeconds(row.GetInt64(1)),
                    DateTimeOffset.FromUnixTimeSeconds(row.GetInt64(2))
                )
            )
        )
        .FirstOrDefault();

    /// <summary>The maintenance that is on or near. The programs' count-down shows no hours, so it isn't announced earlier.</summary>
    public Maintenance? Announced =>
        _planned is { } planned && clock.GetUtcNow() is var now && now < planned.End && (planned.Start - now).TotalSeconds < tables.Rules.AnnounceTime
            ? planned
            : null;

    public bool IsOn => Announced?.Start <= clock.GetUtcNow();

    public void Map(Routes routes)
    {
        // The cast to double keeps the sum of two large ints from overflowing. With 600 and 1800
        // the end is 2400 seconds from now.
        routes.Commands.Add(
            "fishing-maintenance",
            (int inSeconds, int forSeconds, MaintenanceType type = MaintenanceType.Normal) =>
                Plan(new(type, clock.GetUtcNow().AddSeconds(inSeconds), clock.GetUtcNow().AddSeconds((double)inSeconds + forSeconds)))
        );
        routes.Commands.Add("fishing-open", () => Plan(null));
    }

    /// <summary>Every reply must pass through here: one without the announcement tells the game that it is called off, and restarts it.</summary>
    public JsonObject Announce(JsonObject reply)
    {
        // The flag and both counts share this reading, so is_maintenance is true exactly when
        // time_to_start is 0 or less. Rounding up makes 0.4 seconds left a 1.
        var now = clock.GetUtcNow();
        if (Announced is { } maintenance)
            reply["maintenance"] = new JsonObject
            {
                ["is_maintenance"] = maintenance.Start <= now,
                ["maintenance_type"] = maintenance.TypeName,
                ["text_lang_key"] = maintenance.TextKey,
                ["time_to_start"] = int.CreateSaturating(Math.Ceiling((maintenance.Start - now).TotalSeconds)),
                ["time_to_end"] = int.CreateSaturating(Math.Ceiling((maintenance.End - now).TotalSeconds)),
            };
        return reply;
    }

    private void Plan(Maintenance? maintenance) =>
        database.Write(connection =>
        {
            connection.Execute("DELETE FROM fishing_maintenance");
            // The pattern does not match null, so calling off only deletes.
            if (maintenance is var (type, start, end))
                connection.Execute(
                    "INSERT INTO fishing_maintenance VALUES (?1, ?2, ?3)",
                    (int)type,
                    start.ToUnixTimeSeconds(),
                    end.ToUnixTimeSeconds()
                );
            // Set last, so that a failed statement leaves the old plan in force. The table drops
            // fractions of a second, so reloaded times can be slightly earlier.
            _planned = maintenance;
        });
}
