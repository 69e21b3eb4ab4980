using System.Collections.Concurrent;

namespace Engine;

/// <summary>Files that were saved while the app runs. They replace the files of the same path that it started with.</summary>
internal sealed class SavedFiles
{
    private readonly ConcurrentDictionary<string, (byte[] Bytes, int Version)> _files = new();

    /// <summary>Increases with each saved file.</summary>
    public int Version { get; private set; }

    public void Put(string path, byte[] bytes)
    {
        Version++;
        _files[path] = (bytes, Version);
    }

    public byte[]? Find(string path) => _files.TryGetValue(path, out var saved) ? saved.Bytes : null;

    public bool IsNewer(string path, int than) => _files.TryGetValue(path, out var saved) && saved.Version > than;
}
