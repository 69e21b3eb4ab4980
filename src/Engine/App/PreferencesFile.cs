using System.Diagnostics;
using System.Text.Json;

namespace Engine;

/// <summary>
/// The file of the preferences. It is written under another name and then moved into place, so a crash leaves the old or
/// the new one, never half of it. Disk errors are logged once and never thrown.
/// </summary>
internal sealed class PreferencesFile(string path, Log log)
{
    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true };
    private static readonly TimeSpan LockTimeout = TimeSpan.FromSeconds(0.2);
    private bool _readable = true;
    private bool _warned;

    /// <summary>Writes the changed values into the file and keeps its others. Returns all that it holds then, or null if that fails.</summary>
    public Dictionary<string, string>? Store(IReadOnlyCollection<string> changed, Dictionary<string, string> values)
    {
        using var fileLock = Lock();
        // A file that was deleted or damaged meanwhile is written again from the values in memory.
        var stored = Read() is { Count: > 0 } found ? found : new(values);
        foreach (var key in changed)
        {
            if (values.TryGetValue(key, out var value))
                stored[key] = value;
            else
                stored.Remove(key);
        }
        return TryWrite(stored) ? stored : null;
    }

    /// <summary>
    /// Locks the file until the result is disposed, so that a second program of the user can't write between this one's reading and writing.
    /// The system releases the lock of a program that is killed. Null if the lock can't be had: then the file is written without it.
    /// </summary>
    private IDisposable? Lock()
    {
        var start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start) < LockTimeout)
        {
            try
            {
                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                return new FileStream(path + ".lock", FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(1);
            }
            catch (UnauthorizedAccessException)
            {
                return null;
            }
        }
        return null;
    }

    public Dictionary<string, string> Read()
    {
        _readable = true;
        try
        {
            using var file = File.OpenRead(path);
            return JsonSerializer.Deserialize<Dictionary<string, string>>(file) ?? [];
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            return [];
        }
        catch (JsonException)
        {
            RenameDamagedFile();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A file that can't be read now may still be intact, so it isn't overwritten.
            _readable = false;
            Warn(error);
        }
        return [];
    }

    private bool TryWrite(Dictionary<string, string> values)
    {
        if (!_readable)
            return false;
        var newPath = path + ".new";
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            using (var file = File.Create(newPath))
            {
                JsonSerializer.Serialize(file, values, Indented);
                file.Flush(flushToDisk: true);
            }
            File.Move(newPath, path, overwrite: true);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Warn(error);
            return false;
        }
    }

    private void RenameDamagedFile()
    {
        var damagedPath = path + ".damaged";
        try
        {
            File.Move(path, damagedPath, overwrite: true);
            log.Warning($"The preferences were damaged and start afresh. The old file is now {damagedPath}.");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Warn(error);
        }
    }

    private void Warn(Exception error)
    {
        if (!_warned)
            log.Warning($"Preferences cannot be kept: {error.Message}");
        _warned = true;
    }
}
