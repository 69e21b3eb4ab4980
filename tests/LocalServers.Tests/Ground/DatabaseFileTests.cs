/*
 * Tests how the SQLite database survives damage to its files and servers that are killed. Tests
 * make payments as rows, back up at a chosen moment, then spoil, empty or delete a file and open
 * the database again. The number of payments left shows whether the backup or the log was used,
 * and DamagedFiles tells which files were set aside. Each test works in its own temporary folder,
 * removed afterwards.
 */
namespace Tesmira.LocalServers;

public sealed class DatabaseFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-database").FullName;

    /// <summary>
    /// This name hides System.IO.File within the class, hence the full names below.
    /// </summary>
    private string File => Path.Combine(_folder, "state.db");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>The servers are killed after five payments, of which the backup holds the first.</summary>
    [Theory]
    [InlineData("state.db", 0, 0, 1)] // emptied
    [InlineData("state.db-wal", 0, 0, 1)] // its log emptied
    [InlineData("state.db-wal", 5, 1, 1)] // a wrong byte in the log's header
    [InlineData("state.db-wal", 200, 1, 1)] // one in its first page
    [InlineData("state.db-wal", 4152 + 12, 1, 1)] // one that makes a page look like an older log's
    [InlineData("state.db-wal", -100, 1, 4)] // the last payment was cut off, as by a power failure
    [InlineData("state.db-wal", -1, 0, 5)] // all is well
    public void After_damage_the_last_good_backup_is_used_and_the_damaged_files_are_kept(string name, int at, int wrongBytes, int paid)
    {
        var damaged = new DamagedFiles();
        string killed;
        using (var database = new Database(File, damaged))
        {
            database.Write(connection => connection.Execute("CREATE TABLE paid (id INTEGER PRIMARY KEY) STRICT"));
            Pay(database);
            database.BackUp();
            for (var i = 0; i < 4; i++)
                Pay(database);
            // Copied while the database is open, because on a clean close SQLite normally moves
            // the log into the database and deletes it.
            killed = CopyAsKilled();
        }
        var spoilt = Path.Combine(killed, name);
        var bytes = System.IO.File.ReadAllBytes(spoilt);
        if (at == 0)
            bytes = [];
        // A negative position counts from the end: -100 becomes the length minus 100, within the
        // last payment. Position 4152 is where the log's second frame starts, after a header of 32
        // bytes and a frame of 24 + 4096; 12 bytes further is part of the salt that ties a frame
        // to its log. With no wrong bytes the file stays as it was.
        for (var i = 0; i < wrongBytes; i++)
            bytes[(at + i + bytes.Length) % bytes.Length] ^= 0x55;
        System.IO.File.WriteAllBytes(spoilt, bytes);

        using (var database = new Database(Path.Combine(killed, "state.db"), damaged))
            Assert.Equal(paid, CountPaid(database));

        // One payment means that the backup was used, and then the spoilt file must be kept byte
        // for byte. The suffix, empty or -wal, picks it from the set that was kept. A log with
        // only its end cut off is not reported as damage.
        if (paid == 1)
            Assert.Equal(bytes, System.IO.File.ReadAllBytes(Assert.Single(damaged.NewFor("anna")) + name["state.db".Length..]));
        else
            Assert.Empty(damaged.NewFor("anna"));
    }

    [Fact]
    public void A_damaged_database_never_replaces_the_backup()
    {
        var damaged = new DamagedFiles();
        using (var database = new Database(File, damaged))
        {
            database.Write(connection => connection.Execute("CREATE TABLE paid (id INTEGER PRIMARY KEY) STRICT"));
            database.BackUp();
        }
        using (var database = new Database(File, damaged))
        {
            Pay(database);
            // The using block disposes again at its end, so Dispose has to bear a second call.
            database.Dispose();
            System.IO.File.WriteAllBytes(File, []);
            Assert.ThrowsAny<Exception>(database.BackUp);
        }
        // The payment needs the table, which an emptied file lacks. It succeeds only if the backup
        // is still good and was put back.
        using (var database = new Database(File, damaged))
            Pay(database);
    }

    [Fact]
    public void Without_a_backup_only_the_end_of_a_damaged_log_is_lost()
    {
        // A frame in SQLite's log is one page of 4096 bytes after a header of 24.
        const int Frame = 4096 + 24;
        var damaged = new DamagedFiles();
        string killed;
        using (var database = new Database(File, damaged))
        {
            database.Write(connection => connection.Execute("CREATE TABLE paid (id INTEGER PRIMARY KEY) STRICT"));
            for (var i = 0; i < 5; i++)
                Pay(database);
            killed = CopyAsKilled();
        }
        var log = Path.Combine(killed, "state.db-wal");
        // Counted from the end, two whole frames hold payments five and four, and 100 bytes more
        // reach into the third. Reading stops there, so payments one and two remain.
        var bytes = System.IO.File.ReadAllBytes(log);
        // Each payment is one frame, so this is the third.
        bytes[^(2 * Frame + 100)] ^= 0x55;
        System.IO.File.WriteAllBytes(log, bytes);

        using (var database = new Database(Path.Combine(killed, "state.db"), damaged))
            Assert.Equal(2, CountPaid(database));

        Assert.Single(damaged.NewFor("anna"));
    }

    [Fact]
    public void Servers_killed_while_replacing_the_database_continue_from_the_backup()
    {
        var damaged = new DamagedFiles();
        using (var database = new Database(File, damaged))
        {
            database.Write(connection => connection.Execute("CREATE TABLE paid (id INTEGER PRIMARY KEY) STRICT"));
            Pay(database);
            database.BackUp();
        }
        // The backup holds the one payment, so it must be found although there is no database file
        // to compare it with.
        System.IO.File.Delete(File);

        using (var database = new Database(File, damaged))
            Assert.Equal(1, CountPaid(database));
    }

    /// <summary>The files as they would be left by a process that was killed now.</summary>
    private string CopyAsKilled()
    {
        // The copy lies within the test's folder, so Dispose removes it as well. GetFiles does not
        // look into subfolders, so the copy is not copied into itself.
        var killed = Directory.CreateDirectory(Path.Combine(_folder, "killed")).FullName;
        foreach (var file in Directory.GetFiles(_folder))
            System.IO.File.Copy(file, Path.Combine(killed, Path.GetFileName(file)));
        return killed;
    }

    private static int CountPaid(Database database) =>
        database.Read(connection => connection.Select("SELECT COUNT(*) FROM paid", row => row.GetInt32(0)))[0];

    /// <summary>
    /// SQLite gives a NULL key the next free number, so each call adds one row in a transaction of
    /// its own.
    /// </summary>
    private static void Pay(Database database) => database.Write(connection => connection.Execute("INSERT INTO paid VALUES (NULL)"));
}
