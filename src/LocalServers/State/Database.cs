/*
 * Gives callers a short-lived SQLite connection for each piece of work. Read opens one, runs the
 * callback and closes it; Write does the same inside a transaction. The callbacks run their SQL
 * through Execute and Select below, which bind values as numbered parameters. Only the connection
 * string is kept between calls.
 */
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>The file that keeps everything that must survive a restart. What a request confirmed is on the disk.</summary>
public sealed class Database
{
    /// <summary>
    /// Runs at every start, so each statement must tolerate a file that already has its tables. For
    /// the same reason, changing a column here does not alter an existing file.
    /// </summary>
    private const string Tables = """
        PRAGMA journal_mode = WAL;
        CREATE TABLE IF NOT EXISTS users (
            id TEXT PRIMARY KEY, name TEXT NOT NULL UNIQUE, number INTEGER NOT NULL, device_key TEXT NOT NULL, coin INTEGER NOT NULL,
            current_look INTEGER NOT NULL DEFAULT 0) STRICT;
        CREATE TABLE IF NOT EXISTS sessions (token_hash TEXT PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id)) STRICT;
        CREATE TABLE IF NOT EXISTS portraits (
            user TEXT PRIMARY KEY REFERENCES users (id), version TEXT NOT NULL, png BLOB NOT NULL) STRICT;
        CREATE TABLE IF NOT EXISTS looks (
            user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, look TEXT NOT NULL, PRIMARY KEY (user, id)) STRICT;
        CREATE TABLE IF NOT EXISTS items (
            user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, color TEXT NOT NULL, acquired_at TEXT NOT NULL,
            PRIMARY KEY (user, id, color)) STRICT;
        CREATE TABLE IF NOT EXISTS lives (
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner TEXT NOT NULL REFERENCES users (id), title TEXT NOT NULL, begin_time INTEGER, close_time INTEGER,
            likes INTEGER NOT NULL DEFAULT 0) STRICT;
        CREATE TABLE IF NOT EXISTS viewers (
            live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (live, user)) STRICT;
        """;

    private readonly string _connection;

    public Database(string file)
    {
        // SQLite enforces foreign keys per connection, so the setting belongs in the string that
        // every connection uses.
        _connection = new SqliteConnectionStringBuilder { DataSource = file, ForeignKeys = true }.ToString();
        // Goes through Read because SQLite cannot switch to WAL inside a transaction.
        Read(connection => connection.Execute(Tables));
    }

    /// <summary>
    /// The connection is closed on return, so the callback must return finished data, not a reader
    /// or a lazy query over one.
    /// </summary>
    public T Read<T>(Func<SqliteConnection, T> read)
    {
        using var connection = new SqliteConnection(_connection);
        connection.Open();
        return read(connection);
    }

    /// <summary>Writes all or nothing: a refusal or a crash in the middle leaves things as they were.</summary>
    public T Write<T>(Func<SqliteConnection, T> write) =>
        Read(connection =>
        {
            // Takes the write lock at once, so what the callback reads cannot be changed by
            // another writer before the commit. If the callback throws, disposing the transaction
            // rolls it back.
            using var transaction = connection.BeginTransaction();
            var result = write(connection);
            transaction.Commit();
            return result;
        });
}

internal static class SqliteExtensions
{
    /// <summary>Runs the statement with its values as ?1, ?2, …; gives the number of changed rows.</summary>
    public static int Execute(this SqliteConnection connection, string sql, params ReadOnlySpan<object> values)
    {
        using var command = Command(connection, sql, values);
        // An INSERT OR IGNORE that meets an existing row gives 0, by which CoinSales.Buy
        // recognizes a repeated order.
        return command.ExecuteNonQuery();
    }

    public static List<T> Select<T>(this SqliteConnection connection, string sql, Func<SqliteDataReader, T> row, params ReadOnlySpan<object> values)
    {
        using var command = Command(connection, sql, values);
        using var reader = command.ExecuteReader();
        // Collects all rows before the reader closes; no match gives an empty list, never null.
        var rows = new List<T>();
        while (reader.Read())
            rows.Add(row(reader));
        return rows;
    }

    private static SqliteCommand Command(SqliteConnection connection, string sql, ReadOnlySpan<object> values)
    {
        // A command created by the connection joins its open transaction.
        var command = connection.CreateCommand();
        command.CommandText = sql;
        // SQLite counts from 1: values[0] becomes ?1, which the statement may use more than once.
        for (var i = 0; i < values.Length; i++)
            command.Parameters.AddWithValue($"?{i + 1}", values[i]);
        return command;
    }
}
