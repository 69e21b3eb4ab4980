using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>Checks and repairs the database's file before it is used, and keeps a backup copy that is known to be intact.</summary>
/// <param name="path">The database's file, such as "state.db".</param>
internal sealed class DatabaseFile(string path)
{
    private const int Corrupt = 11;
    private const int NotADatabase = 26;

    private string BackupPath => path + ".copy";

    /// <summary>New files are written under this name, and renamed when they are complete.</summary>
    private string TemporaryPath => path + ".new";

    /// <summary>Sets a damaged database aside and restores the backup copy. Creates a missing database.</summary>
    public void Prepare(DamagedFiles damaged)
    {
        var damage =
            File.Exists(path) ? FindDamage(path)
            : File.Exists(path + "-wal") ? "only its log is left"
            : null;
        if (File.Exists(path) && damage is null)
            return;
        File.Delete(TemporaryPath);
        // If there is a copy but no database, the servers were killed at this very point.
        if (File.Exists(BackupPath) && FindDamage(BackupPath) is null)
            File.Copy(BackupPath, TemporaryPath);
        else if (damage is null || !TryRescue())
            CreateEmpty(TemporaryPath);
        if (damage is not null)
            damaged.SetAside(path, damage, "-wal", "-shm");
        File.Move(TemporaryPath, path);
    }

    /// <summary>Replaces the backup copy, unless the new one is damaged. Doesn't block writers.</summary>
    public void BackUp()
    {
        File.Delete(TemporaryPath);
        try
        {
            using (var connection = Open(path, SqliteOpenMode.ReadWrite))
                connection.Execute("VACUUM INTO ?1", TemporaryPath);
            if (FindDamage(TemporaryPath) is { } damage)
                throw new IOException($"{path} is damaged: {damage}");
            using (var file = File.OpenHandle(TemporaryPath, access: FileAccess.ReadWrite))
                RandomAccess.FlushToDisk(file);
            File.Move(TemporaryPath, BackupPath, overwrite: true);
        }
        finally
        {
            // On a full disk, an incomplete copy would take up the space that is needed.
            File.Delete(TemporaryPath);
        }
    }

    /// <summary>Without a backup copy, keeps what SQLite can still read: mostly all but the end of a damaged log.</summary>
    private bool TryRescue()
    {
        if (!File.Exists(path))
            return false;
        try
        {
            using (var connection = Open(path, SqliteOpenMode.ReadOnly))
                connection.Execute("VACUUM INTO ?1", TemporaryPath);
            if (FindDamage(TemporaryPath) is null)
                return true;
        }
        catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase)
        {
            // Not even a part of it can be read.
        }
        File.Delete(TemporaryPath);
        return false;
    }

    /// <summary>Creates an empty database, always under another name first, so that an empty file under its own name means damage.</summary>
    private static void CreateEmpty(string file)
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
