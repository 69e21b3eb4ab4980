/*
 * Builds a database from each kept SQL script, lets the servers start on it, and compares the
 * result with a fresh one. The columns must match, and the old coins, look and live must still be
 * there.
 */
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

public class SchemaTests
{
    private static readonly string Kept = Path.Combine(AppContext.BaseDirectory, "Ground", "Kept");

    /// <summary>
    /// Each file in the folder becomes a case, so a further script is tested without a change here.
    /// </summary>
    public static TheoryData<string> KeptDatabases => [.. Directory.GetFiles(Kept).Select(file => Path.GetFileName(file))];

    [Theory, MemberData(nameof(KeptDatabases))]
    public async Task An_old_database_is_migrated_without_losing_data(string kept)
    {
        await using var fresh = await RunningServers.StartAsync();
        await using var old = await RunningServers.StartAsync(prepare: folder =>
        {
            var file = Path.Combine(Directory.CreateDirectory(Path.Combine(folder, "servers")).FullName, "state.db");
            // Without pooling, disposing the connection really closes the file before the servers
            // open it.
            using var connection = new SqliteConnection($"Data Source={file};Pooling=False");
            connection.Open();
            connection.Execute(File.ReadAllText(Path.Combine(Kept, kept)));
        });
        await old.RestartAsync(); // no step runs twice

        Assert.Equal(ColumnsOf(fresh), ColumnsOf(old));
        Assert.Equal(1234, old.Get<Wallet>().Balance("user-1"));
        Assert.Equal("M001", (string?)old.Get<Looks>().Current("user-1")!["base_body"]);
        Assert.Equal("Old live", old.Get<Lives>().Find(1)!.Title);
        // The kept live has the id 1, so a new one must get 2.
        Assert.Equal(2, await LiveTests.BeginAsync(await old.SignInAsync("anna")));
    }

    /// <summary>
    /// Gives sorted texts of table, column and type, so the order in which columns were added makes
    /// no difference.
    /// </summary>
    private static List<string> ColumnsOf(RunningServers servers) =>
        servers
            .Get<Database>()
            .Read(connection =>
                connection.Select(
                    "SELECT t.name || '.' || c.name || ' ' || c.type FROM sqlite_schema t, pragma_table_info(t.name) c ORDER BY 1",
                    row => row.GetString(0)
                )
            );
}
