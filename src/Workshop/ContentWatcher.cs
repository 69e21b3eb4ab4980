using System.Threading.Channels;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <param name="Path">The path by which the program loads it; for what the servers read, the path below the content folder.</param>
internal sealed record SavedFile(string Path, byte[] Bytes, bool IsServed);

/// <summary>Builds a file that is saved below "content", as the content build would, and gives the result to the running program.</summary>
internal sealed class ContentWatcher : IDisposable
{
    /// <summary>Some editors write a file in several goes.</summary>
    private static readonly TimeSpan DebounceTime = TimeSpan.FromMilliseconds(30);

    private readonly ProjectFolder _project = new(Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../..")));
    private readonly Channel<string> _saved = Channel.CreateUnbounded<string>();
    private readonly FileSystemWatcher _watcher;
    private readonly Action<IReadOnlyList<SavedFile>> _apply;
    private readonly Action<string> _reportFault;

    /// <param name="apply">Receives the built files.</param>
    /// <param name="reportFault">Receives the message of each fault.</param>
    public ContentWatcher(Action<IReadOnlyList<SavedFile>> apply, Action<string> reportFault)
    {
        _apply = apply;
        _reportFault = reportFault;
        _watcher = new FileSystemWatcher(Path.Combine(_project.Root, "content")) { IncludeSubdirectories = true };
        _watcher.Changed += QueueFile;
        _watcher.Created += QueueFile;
        _watcher.Renamed += QueueFile;
        _watcher.EnableRaisingEvents = true;
        Task.Run(FollowAsync).Forget();
    }

    public void Dispose()
    {
        _watcher.Dispose();
        _saved.Writer.Complete();
    }

    private void QueueFile(object _, FileSystemEventArgs saved)
    {
        if (File.Exists(saved.FullPath) && !Path.GetFileName(saved.FullPath).StartsWith('.'))
            _saved.Writer.TryWrite(Path.GetRelativePath(_project.Root, saved.FullPath).Replace('\\', '/'));
    }

    private async Task FollowAsync()
    {
        foreach (var source in SavedSinceBuild())
            _saved.Writer.TryWrite(source);
        await foreach (var first in _saved.Reader.ReadAllAsync())
        {
            await Task.Delay(DebounceTime);
            var sources = new HashSet<string> { first };
            while (_saved.Reader.TryRead(out var next))
                sources.Add(next);
            // Many editors write a temporary file first, which is gone by now.
            SavedFile[] files = [.. sources.Where(_project.Has).SelectMany(TryMake)];
            if (files.Length > 0)
                _apply(files);
        }
    }

    /// <summary>What "./run" has not built: "dotnet watch" restarts the program without it.</summary>
    private IEnumerable<string> SavedSinceBuild()
    {
        var build = new FileInfo(Path.Combine(_project.Output, ".built"));
        return build.Exists ? _project.FilesIn("content").Where(source => IsNewer(Path.Combine(_project.Root, source), build)) : [];
    }

    private static bool IsNewer(string file, FileInfo than) => File.GetLastWriteTimeUtc(file) > than.LastWriteTimeUtc;

    private static bool IsServedNow(string path, byte[] bytes)
    {
        var served = Path.Combine(AppSetup.ContentFolder, path);
        return File.Exists(served) && File.ReadAllBytes(served).AsSpan().SequenceEqual(bytes);
    }

    private List<SavedFile> TryMake(string source)
    {
        try
        {
            return Make(source);
        }
        catch (Exception fault) when (fault is ContentException or IOException or System.Xml.XmlException or AggregateException)
        {
            _reportFault(fault.GetBaseException().Message);
            return [];
        }
    }

    private List<SavedFile> Make(string source)
    {
        var draft = Directory.CreateTempSubdirectory("tesmira-saved-").FullName;
        try
        {
            foreach (var generator in Generators.ForSource(_project, source))
                generator.Make(_project, new ContentOutput(draft));
            return
            [
                .. from file in Directory.EnumerateFiles(draft, "*", SearchOption.AllDirectories)
                let parts = Path.GetRelativePath(draft, file).Replace('\\', '/').Split('/', 3)
                let isServed = parts[0] == ContentOutput.MasterFolder
                // The bundle folder has a subfolder for each bundle.
                let path = parts[0] == ContentOutput.BundleFolder ? parts[2] : string.Join('/', isServed ? parts : parts[1..])
                let bytes = File.ReadAllBytes(file)
                // The servers restart for what they read, so only for what is new.
                where !isServed || !IsServedNow(path, bytes)
                select new SavedFile(path, bytes, isServed),
            ];
        }
        finally
        {
            Directory.Delete(draft, recursive: true);
        }
    }
}
