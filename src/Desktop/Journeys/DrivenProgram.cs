using System.Diagnostics;
using System.Text;
using System.Threading.Channels;

namespace Tesmira.Desktop;

/// <summary>The process of one user. It reads steps from its standard input and answers on its output.</summary>
internal sealed class DrivenProgram : IDrivenProgram
{
    /// <summary>Beginnings of the lines in which the program answers; whatever else it prints is passed on.</summary>
    public const string Done = "journey done";
    public const string Failed = "journey failed ";
    public const string Logged = "journey logged ";

    /// <summary>Steps time out by themselves. This limit ends a program that no longer runs frames.</summary>
    private static readonly TimeSpan HangTimeout = TimeSpan.FromMinutes(6);

    private readonly Process _process;
    private readonly Channel<string?> _failures = Channel.CreateUnbounded<string?>();

    public DrivenProgram(IEnumerable<string> arguments, Action<string> errorLogged)
    {
        var program = Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "Tesmira.exe" : "Tesmira");
        _process = Process.Start(
            new ProcessStartInfo(program, arguments)
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                StandardInputEncoding = new UTF8Encoding(false),
            }
        )!;
        // The exit event is needed, since the end of the output doesn't show it: the servers inherit the output and keep it open.
        _process.EnableRaisingEvents = true;
        // The servers keep the input open too, so without this a later step would wait forever for an answer.
        _process.Exited += (_, _) =>
        {
            _failures.Writer.TryWrite($"The program has ended with code {_process.ExitCode}.");
            _failures.Writer.TryComplete();
        };
        _process.OutputDataReceived += (_, output) => ReadLine(output.Data, errorLogged);
        _process.BeginOutputReadLine();
    }

    public async Task<string?> TryAsync(string step)
    {
        try
        {
            await _process.StandardInput.WriteLineAsync(step);
            return await _failures.Reader.ReadAsync().AsTask().WaitAsync(HangTimeout);
        }
        catch (Exception error) when (error is IOException or ChannelClosedException)
        {
            return "The program has ended.";
        }
        catch (TimeoutException)
        {
            _process.Kill();
            return "The program hangs.";
        }
    }

    public async Task<string?> QuitAsync()
    {
        if (await TryAsync("wait 0") is { } failure)
            return failure;
        _process.StandardInput.Close();
        return await WaitForEndAsync(HangTimeout);
    }

    /// <summary>Before it exits, a program may still finish a movie, which takes up to two minutes on a busy machine.</summary>
    public async Task<string?> QuitByAsync(string step) =>
        await TryAsync(step) is { } failure && !_process.HasExited ? failure : await WaitForEndAsync(TimeSpan.FromMinutes(3));

    /// <summary>Ends the program as a power cut would.</summary>
    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit(HangTimeout);
    }

    private async Task<string?> WaitForEndAsync(TimeSpan timeout) =>
        !await Task.Run(() => _process.WaitForExit(timeout)) ? "The program does not end."
        : _process.ExitCode != 0 ? $"The program has ended with code {_process.ExitCode}."
        : null;

    private void ReadLine(string? line, Action<string> errorLogged)
    {
        if (line == Done)
            _failures.Writer.TryWrite(null);
        else if (line?.StartsWith(Failed, StringComparison.Ordinal) == true)
            _failures.Writer.TryWrite(line[Failed.Length..]);
        else if (line?.StartsWith(Logged, StringComparison.Ordinal) == true)
            errorLogged(line[Logged.Length..]);
        else if (line != null)
            Console.WriteLine(line);
    }
}
