/*
 * Holds the disturbances for the local servers and applies them to requests as middleware. TryObey
 * turns a text command into new values of the volatile fields, which ApplyAsync reads for each
 * request, so a command works without a restart. A request is delayed first, then dropped, passed
 * on, left unanswered or failed.
 */
using System.Diagnostics.CodeAnalysis;

namespace Tesmira.LocalServers;

/// <summary>
/// Makes the servers slow, failing, silent or unreachable for chosen paths, so that anybody can see how the program copes with
/// a bad network. It can be changed while they run.
/// </summary>
public sealed class Behaviour
{
    private sealed record Fault(string Path, int Status);

    /// <summary>
    /// Cannot clash with a status that was asked for, since ReadFault accepts only the numbers 400
    /// to 599.
    /// </summary>
    private const int Silent = 0;
    private volatile Fault[] _faults = [];
    private volatile int _delay;
    private volatile bool _stopped;

    /// <summary>Obeys "stop", "start", "fault PATH=500", "fault PATH=silent", "delay 2000" or "well".</summary>
    public bool TryObey(string command, [NotNullWhen(false)] out string? problem)
    {
        problem = null;
        var words = command.Split(' ', 2, StringSplitOptions.TrimEntries);
        var value = words.Length > 1 ? words[1] : "";
        switch (words[0])
        {
            case "stop":
                _stopped = true;
                return true;
            case "start":
                _stopped = false;
                return true;
            case "well":
                (_faults, _delay, _stopped) = ([], 0, false);
                return true;
            case "delay" when int.TryParse(value, out var delay) && delay >= 0:
                _delay = delay;
                return true;
            case "fault" when ReadFault(value) is { } fault:
                // A new array replaces the old one, so a request that is just searching the faults
                // sees an unchanged list.
                _faults = [.. _faults, fault];
                return true;
            default:
                problem = $"The servers do not understand \"{command}\".";
                return false;
        }
    }

    public async Task ApplyAsync(HttpContext context, RequestDelegate next)
    {
        // Exempt from all disturbances, so these calls get through even while the servers are
        // stopped.
        if (context.Request.Path.StartsWithSegments("/host"))
        {
            await next(context);
            return;
        }
        if (_delay > 0)
            await Task.Delay(_delay, context.RequestAborted);
        var path = context.Request.Path + context.Request.QueryString.Value;
        // The newest match wins: after "fault /a=500" and "fault /a=404", /a gives 404.
        var fault = _faults.LastOrDefault(known => path.Contains(known.Path));
        if (_stopped)
            context.Abort();
        else if (fault is null)
            await next(context);
        else if (fault.Status == Silent)
            await Task.Delay(Timeout.Infinite, context.RequestAborted);
        else
            await Gateway.Error(fault.Status, ErrorCode.Fault, "The server was told to fail here.").ExecuteAsync(context);
    }

    private static Fault? ReadFault(string text)
    {
        // The last equals sign separates, since a query may hold others: "/list?page=2=503" fails
        // "/list?page=2" with 503. An empty path is refused, as it would match every request.
        var end = text.LastIndexOf('=');
        if (end <= 0)
            return null;
        var (path, status) = (text[..end], text[(end + 1)..]);
        if (status == "silent")
            return new Fault(path, Silent);
        return int.TryParse(status, out var code) && code is >= 400 and < 600 ? new Fault(path, code) : null;
    }
}
