using System.ComponentModel;
using System.Diagnostics;

namespace Engine;

/// <summary>One run of ffmpeg that writes a file. Its failures are <see cref="IOException"/>s; disposing it ends the child process.</summary>
public sealed class Ffmpeg : IDisposable
{
    private readonly Process _process;
    private readonly Task<string> _errors;

    public Ffmpeg(params IEnumerable<string> arguments)
    {
        try
        {
            _process = Process.Start(
                new ProcessStartInfo("ffmpeg", ["-v", "error", "-y", .. arguments]) { RedirectStandardInput = true, RedirectStandardError = true }
            )!;
        }
        catch (Win32Exception)
        {
            throw new IOException("Movies need the program ffmpeg (Debian: ffmpeg).");
        }
        _errors = _process.StandardError.ReadToEndAsync();
    }

    /// <summary>Whether the file is a whole movie. One that was cut off may lack its index.</summary>
    public static async Task<bool> CanReadAsync(string movie)
    {
        using var ffmpeg = new Ffmpeg("-i", "file:" + movie, "-c", "copy", "-f", "null", "-");
        try
        {
            await ffmpeg.RunAsync(static _ => { });
            return true;
        }
        catch (IOException)
        {
            return false;
        }
    }

    /// <summary>Runs the callback on a thread of its own: what it writes, ffmpeg reads as "pipe:0". Completes when the file is whole.</summary>
    public async Task RunAsync(Action<Stream> write)
    {
        await Task.Factory.StartNew(() => Feed(write), TaskCreationOptions.LongRunning).ConfigureAwait(false);
        var errors = (await _errors.ConfigureAwait(false)).Trim();
        await _process.WaitForExitAsync().ConfigureAwait(false);
        // Some versions complain of a full disk, and still end with exit code 0.
        if (_process.ExitCode != 0 || errors != "")
            throw new IOException(errors == "" ? $"ffmpeg ended with code {_process.ExitCode}." : errors.Split('\n')[0]);
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    private void Feed(Action<Stream> write)
    {
        try
        {
            using var input = _process.StandardInput.BaseStream;
            write(input);
        }
        catch (IOException)
        {
            // ffmpeg has stopped reading. Its own messages tell why.
        }
    }
}
