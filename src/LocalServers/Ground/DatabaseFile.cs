using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>The file of the database between the runs: it is looked over before it is used, and has a copy from its last good day.</summary>
/// <param name="path">As "state.db".</param>
internal sealed class DatabaseFile(string path)
{
    private const int Corrupt = 11;
    private const int NotADatabase = 26;

    private string Copy => path + ".copy";

    /// <summary>Whatever is written under this name is moved to its own when it is whole.</summary>
    private string Unfinished => path + ".new";

    /// <summary>Sets a damaged file aside and takes the copy in its place. A file that is not there is begun.</summary>
    public void Prepare(DamagedFiles damaged)
    {
        var damage =
            File.Exists(path) ? FindDamage(path)
            : File.Exists(path + "-wal") ? "only its log is left"
            : null;
        if (File.Exists(path) && damage is null)
            return;
        File.Delete(Unfinished);
        // A copy without a database is left by servers that were killed right here.
        if (File.Exists(Copy) && FindDamage(Copy) is null)
            File.Copy(Copy, Unfinished);
        else if (damage is null || !TryRescue())
            Begin(Unfinished);
        if (damage is not null)
            damaged.SetAside(path, damage, "-wal", "-shm");
        File.Move(Unfinished, path);
    }

    /// <summary>Replaces the copy, unless what would take its place is damaged. Nobody who writes waits for it.</summary>
    public void KeepCopy()
    {
        File.Delete(Unfinished);
        try
        {
            using (var connection = Open(path, SqliteOpenMode.ReadWrite))
                connection.Execute("VACUUM INTO ?1", Unfinished);
            if (FindDamage(Unfinished) is { } damage)
                throw new IOException($"{path} is damaged: {damage}");
            using (var file = File.OpenHandle(Unfinished, access: FileAccess.ReadWrite))
                RandomAccess.FlushToDisk(file);
            File.Move(Unfinished, Copy, overwrite: true);
        }
        finally
        {
            // On a full disk, half a copy would take the room that everybody waits for.
            File.Delete(Unfinished);
        }
    }

    /// <summary>Without a copy, what SQLite still reads is better than nothing: mostly all but the end of a damaged log.</summary>
    private bool TryRescue()
    {
        if (!File.Exists(path))
            return false;
        try
        {
            using (var connection = Open(path, SqliteOpenMode.ReadOnly))
                connection.Execute("VACUUM INTO ?1", Unfinished);
            if (FindDamage(Unfinished) is null)
                return true;
        }
        catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase)
        {
            // Not even a part of it can be read.
        }
        File.Delete(Unfinished);
        return false;
    }

    /// <summary>Made elsewhere first, so that an empty file under the database's own name is always damage.</summary>
    private static void Begin(string file)
    {
        using var connection = Open(file, SqliteOpenMode.ReadWriteCreate);
        connection.Execute("CREATE TABLE schema_steps (name TEXT PRIMARY KEY) STRICT");
    }

    /// <summary>Only reads, so that a damaged file and its log stay as they are.</summary>
    private static string? FindDamage(string file)
    {
        if (WriteAheadLog.IsCutOff(file + "-wal", file + "-shm"))
            return "its log is cut off";
        if (WriteAheadLog.IsDamaged(file + "-wal"))
            return "its log has a gap";
        try
        {
            using var connection = Open(file, SqliteOpenMode.ReadOnly);
            if (connection.Select("PRAGMA quick_check(1)", row => row.GetString(0)) is [not "ok" and var damage])
                return damage;
            return connection.Select("SELECT 1 FROM sqlite_schema LIMIT 1", _ => true).Count == 0 ? "it is empty" : null;
        }
        catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase)
        {
            return error.Message;
        }
    }

    private static SqliteConnection Open(string file, SqliteOpenMode mode)
    {
        var source = new SqliteConnectionStringBuilder
        {
            DataSource = file,
            Mode = mode,
            Pooling = false,
        };
        var connection = new SqliteConnection(source.ToString());
        connection.Open();
        return connection;
    }
}
