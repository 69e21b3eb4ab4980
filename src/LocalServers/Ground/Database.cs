using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>The file that keeps everything that must survive a restart. What a response has confirmed is on the disk.</summary>
internal sealed class Database : IDisposable
{
    /// <summary>SQLite's code for a full disk.</summary>
    private const int NoSpace = 13;
    private readonly DatabaseFile _file;
    private readonly string _source;

    /// <summary>SQLite allows one writer at a time. Waiting for this lock is much quicker than its error and a retry.</summary>
    private readonly Lock _writer = new();
    private SqliteTransaction? _transaction;
    private long _writes;
    private long _backedUpWrites;

    /// <summary>Opens or makes the file, and brings it up to date with every <see cref="SchemaAttribute"/>.</summary>
    public Database(string file, DamagedFiles damaged)
    {
        _file = new DatabaseFile(file);
        _file.Prepare(damaged);
        // Without Create, so that a request after the folder was deleted doesn't leave an empty file there.
        _source = new SqliteConnectionStringBuilder
        {
            DataSource = file,
            Mode = SqliteOpenMode.ReadWrite,
            ForeignKeys = true,
        }.ToString();
        // With a write-ahead log, readers never wait for a writer.
        Read(connection => connection.Execute("PRAGMA journal_mode = WAL; CREATE TABLE IF NOT EXISTS schema_steps (name TEXT PRIMARY KEY) STRICT"));
        Write(Migrate);
    }

    /// <summary>Inside a <see cref="Write{T}"/> it also sees what has been written there so far.</summary>
    public T Read<T>(Func<SqliteConnection, T> read)
    {
        if (_writer.IsHeldByCurrentThread && _transaction is not null)
            return read(_transaction.Connection!);
        using var connection = new SqliteConnection(_source);
        connection.Open();
        return read(connection);
    }

    /// <summary>
    /// Writes all or nothing: a refusal or a crash in the middle leaves the data as it was. Writes of other classes that it calls are
    /// part of it.
    /// </summary>
    public T Write<T>(Func<SqliteConnection, T> write)
    {
        lock (_writer)
            return _transaction is { } outer ? WriteWithin(outer, write) : Read(connection => WriteAlone(connection, write));
    }

    /// <inheritdoc cref="Write{T}"/>
    public void Write(Action<SqliteConnection> write) =>
        Write(connection =>
        {
            write(connection);
            return 0;
        });

    /// <summary>Makes a backup copy, if anything was written since the last one.</summary>
    public void BackUp()
    {
        var writes = Volatile.Read(ref _writes);
        if (writes == _backedUpWrites)
            return;
        _file.BackUp();
        _backedUpWrites = writes;
    }

    public void Dispose()
    {
        using var connection = new SqliteConnection(_source);
        SqliteConnection.ClearPool(connection);
    }

    private T WriteAlone<T>(SqliteConnection connection, Func<SqliteConnection, T> write)
    {
        using var transaction = connection.BeginTransaction();
        _transaction = transaction;
        try
        {
            var result = write(connection);
            transaction.Commit();
            _writes++;
            return result;
        }
        catch (SqliteException error) when (error.SqliteErrorCode == NoSpace)
        {
            throw new DiskFullException();
        }
        finally
        {
            _transaction = null;
        }
    }

    private static T WriteWithin<T>(SqliteTransaction outer, Func<SqliteConnection, T> write)
    {
        outer.Save("inner");
        try
        {
            var result = write(outer.Connection!);
            outer.Release("inner");
            return result;
        }
        catch (RefusedException)
        {
            outer.Rollback("inner");
            outer.Release("inner");
            throw;
        }
    }

    private static void Migrate(SqliteConnection connection)
    {
        foreach (var step in SchemaAttribute.All)
        {
            var isNew = connection.Execute("INSERT OR IGNORE INTO schema_steps VALUES (?1)", step.Name) > 0;
            if (isNew && (step.Unless is null || connection.Select(step.Unless, _ => true).Count == 0))
                connection.Execute(step.Sql);
        }
    }
}

internal static class SqliteExtensions
{
    /// <summary>Runs the statement with its values as ?1, ?2, …; returns the number of changed rows.</summary>
    public static int Execute(this SqliteConnection connection, string sql, params ReadOnlySpan<object?> values)
    {
        using var command = Command(connection, sql, values);
        return command.ExecuteNonQuery();
    }

    public static List<T> Select<T>(this SqliteConnection connection, string sql, Func<SqliteDataReader, T> row, params ReadOnlySpan<object?> values)
    {
        using var command = Command(connection, sql, values);
        using var reader = command.ExecuteReader();
        var rows = new List<T>();
        while (reader.Read())
            rows.Add(row(reader));
        return rows;
    }

    private static SqliteCommand Command(SqliteConnection connection, string sql, ReadOnlySpan<object?> values)
    {
        var command = connection.CreateCommand();
        command.CommandText = sql;
        for (var i = 0; i < values.Length; i++)
            command.Parameters.AddWithValue($"?{i + 1}", values[i] ?? DBNull.Value);
        return command;
    }
}
