using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using Match = System.Text.RegularExpressions.Match;

namespace Tesmira.Desktop;

/// <summary>Watches for what fails a journey even if every step succeeds: errors in a program's log, and exceptions in the servers.</summary>
internal sealed partial class JourneyErrors(string serverLog)
{
    private readonly ConcurrentQueue<string> _errors = [];
    private readonly List<string> _expected = [];
    private long _logPosition = File.Exists(serverLog) ? new FileInfo(serverLog).Length : 0;

    public void Add(string error) => _errors.Enqueue(error);

    /// <summary>From now on errors with this text don't fail the journey.</summary>
    public void Expect(string text) => _expected.Add(text);

    /// <summary>The first unexpected error since the last call, or null.</summary>
    public string? TakeUnexpected()
    {
        ReadServerLog();
        while (_errors.TryDequeue(out var error))
            if (!_expected.Any(text => error.Contains(text, StringComparison.Ordinal)))
                return error;
        return null;
    }

    private void ReadServerLog()
    {
        if (!File.Exists(serverLog))
            return;
        using var log = new FileStream(serverLog, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        log.Position = _logPosition <= log.Length ? _logPosition : 0;
        foreach (Match crash in Crash().Matches(new StreamReader(log).ReadToEnd()))
            Add("The servers logged: " + crash.Value);
        _logPosition = log.Position;
    }

    /// <summary>A response 500 with an exception. One that a journey has asked for with "servers fault" has none.</summary>
    [GeneratedRegex(@"^.* 500 [\w.]*Exception.*$", RegexOptions.Multiline)]
    private static partial Regex Crash();
}
