using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>Files that could not be used. They get another name and are never deleted; each user is told of them once.</summary>
public sealed class DamagedFiles
{
    private readonly ConcurrentQueue<string> _files = [];
    private readonly ConcurrentDictionary<(string User, string File), bool> _reported = [];

    /// <param name="companions">Endings of files that belong to it, as "-wal".</param>
    public void SetAside(string file, string reason, params string[] companions)
    {
        var aside = $"{file}.damaged-{DateTime.Now:yyyyMMdd-HHmmssfff}";
        foreach (var ending in companions.Append("").Where(ending => File.Exists(file + ending)))
            File.Move(file + ending, aside + ending);
        _files.Enqueue(aside);
        Console.WriteLine($"{file} is damaged ({reason}). It is kept as {aside}.");
    }

    /// <summary>Those that this user has not heard of yet.</summary>
    public string[] NewFor(string user) => [.. _files.Where(file => _reported.TryAdd((user, file), true))];
}
