using System.Text.Json;

namespace Tesmira.Workshop;

/// <summary>A row of one of the servers' tables, for pieces that exist once for each row.</summary>
internal sealed record TableRow(int Id, string Name)
{
    /// <param name="table">Such as "gifts".</param>
    public static IReadOnlyList<TableRow> ReadAll(string table)
    {
        using var file = File.OpenRead(Path.Combine(AppSetup.ContentFolder, "master", table + ".json"));
        // Read by hand: a serializer reads attributes, which the runtime may no longer do after a hot reload.
        using var rows = JsonDocument.Parse(file);
        return [.. rows.RootElement.EnumerateArray().Select(Read)];
    }

    public override string ToString() => Name;

    private static TableRow Read(JsonElement row) => new(row.GetProperty("id").GetInt32(), row.GetProperty("name").GetString()!.Split('|')[0]);
}
