using System.Text.Json;

namespace Tesmira.Workshop;

/// <summary>A row of one of the servers' tables, for pieces that exist once for each.</summary>
internal sealed record TableRow(int Id, string Name)
{
    /// <param name="table">As "gifts".</param>
    public static IReadOnlyList<TableRow> ReadAll(string table)
    {
        using var file = File.OpenRead(Path.Combine(AppSetup.ContentFolder, "master", table + ".json"));
        return
        [
            .. JsonSerializer
                .Deserialize<TableRow[]>(file, JsonSerializerOptions.Web)!
                .Select(static row => row with { Name = row.Name.Split('|')[0] }),
        ];
    }

    public override string ToString() => Name;
}
