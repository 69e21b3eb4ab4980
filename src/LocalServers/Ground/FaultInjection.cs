using System.Diagnostics.CodeAnalysis;
using System.Globalization;

namespace Tesmira.LocalServers;

/// <summary>
/// Makes the servers slow, failing, silent or unreachable for chosen paths, so that anybody can see how the program copes with
/// a bad network. It can be changed while they run.
/// </summary>
internal sealed class FaultInjection : IFeature
{
    private enum Kind
    {
        /// <summary>An error of the servers; the number is its HTTP status.</summary>
        Status,

        /// <summary>A refusal with one of the gateway's codes, the number.</summary>
        Refusal,

        /// <summary>No response at all.</summary>
        Silent,

        /// <summary>The connection breaks in the middle of the answer.</summary>
        Truncated,

        /// <summary>One byte of the response is wrong.</summary>
        Damaged,

        /// <summary>A web page comes in place of the answer, such as a hotel network's sign-in page.</summary>
        Page,

        /// <summary>The route throws, as one with a bug would.</summary>
        Crash,

        /// <summary>The call takes effect, but its response, or what an open websocket sends, comes only after the command "well".</summary>
        Late,
    }

    private sealed record Fault(string Path, Kind Kind, uint Number = 0)
    {
        /// <summary>Completes when the fault has hit its one request; null for a fault that stays.</summary>
        public TaskCompletionSource? Injected { get; init; }

        /// <summary>Completes when the fault is removed.</summary>
        public Task Removed { get; init; } = Task.CompletedTask;
    }

    /// <summary>These never fail, since they carry the command that ends a fault, and the sign that a program is still running.</summary>
    private static readonly string[] ExemptPaths = ["/host/behave", "/host/alive", "/host/process", "/host/memory", "/host/session"];

    private volatile Fault[] _faults = [];
    private readonly Lock _lock = new();
    private TaskCompletionSource _faultsRemoved = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private volatile int _delay;
    private volatile bool _stopped;

    /// <summary>Cancelled to close all open connections, also long-lived ones.</summary>
    private CancellationTokenSource _connections = new();

    /// <summary>Raised for each request that can be made to fail, such as "POST /live/start" or "SOCKET /play/1", before it is handled.</summary>
    public event Action<string>? RequestReceived;

    public void Map(Routes routes)
    {
        foreach (var word in new[] { "stop", "start", "well", "delay", "fault", "once" })
            routes.Commands.Add(word, (string how = "") => Run($"{word} {how}"));
    }

    public void Run(string command)
    {
        if (!TryRun(command, out var problem))
            throw new RefusedException(ErrorCode.NotUnderstood, problem);
    }

    /// <summary>Makes the next request whose path contains the fault's path fail, and no other. Completes when it has come.</summary>
    /// <param name="fault">Such as "live/start=500".</param>
    public Task FailOnceAsync(string fault)
    {
        var once = ReadFault(fault) ?? throw new FormatException($"'{fault}' is no fault.");
        var injected = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        Add(once with { Injected = injected });
        return injected.Task;
    }

    /// <summary>
    /// Obeys "stop", "start", "delay 2000", "well", and "fault PATH=" with 500, silent, late, half, damaged, page, crash or a code like 0x80000036;
    /// "once PATH=" is a fault for a single request.
    /// </summary>
    public bool TryRun(string command, [NotNullWhen(false)] out string? problem)
    {
        problem = null;
        var words = command.Split(' ', 2, StringSplitOptions.TrimEntries);
        var value = words.Length > 1 ? words[1] : "";
        switch (words[0])
        {
            case "stop":
                _stopped = true;
                Interlocked.Exchange(ref _connections, new CancellationTokenSource()).Cancel();
                return true;
            case "start":
                _stopped = false;
                return true;
            case "well":
                _delay = 0;
                _stopped = false;
                RemoveFaults();
                return true;
            case "delay" when int.TryParse(value, out var delay) && delay >= 0:
                _delay = delay;
                return true;
            case "fault" when ReadFault(value) is { } fault:
                Add(fault);
                return true;
            case "once" when ReadFault(value) is not null:
                _ = FailOnceAsync(value);
                return true;
            default:
                problem = $"The servers do not understand \"{command}\".";
                return false;
        }
    }

    public async Task ApplyAsync(HttpContext context, RequestDelegate next)
    {
        if (Array.Exists(ExemptPaths, route => context.Request.Path.StartsWithSegments(route)))
        {
            await next(context);
            return;
        }
        var method = context.Request.Headers.Upgrade.Count > 0 ? "SOCKET" : context.Request.Method;
        RequestReceived?.Invoke($"{method} {context.Request.Path}");
        using var cut = Volatile.Read(ref _connections).Token.Register(context.Abort);
        if (_delay > 0)
            await Task.Delay(_delay, context.RequestAborted);
        var path = context.Request.Path + context.Request.QueryString.Value;
        var fault = TakeFault(path);
        if (_stopped)
            context.Abort();
        else if (fault is null)
            await next(context);
        else
            await FailAsync(fault, context, next);
    }

    /// <summary>For a server that doesn't speak HTTP: whether its connection must break, now that it has received something.</summary>
    public bool Breaks(string server) => TakeFault(server) is not null;

    /// <summary>Completes when the open websocket of this path may send.</summary>
    public Task WaitToSendAsync(string path) =>
        Array.FindLast(_faults, fault => fault is { Kind: Kind.Late, Injected: null } && path.Contains(fault.Path))?.Removed ?? Task.CompletedTask;

    private void Add(Fault fault)
    {
        lock (_lock)
            _faults = [.. _faults, fault with { Removed = _faultsRemoved.Task }];
    }

    private void RemoveFaults()
    {
        lock (_lock)
        {
            _faults = [];
            _faultsRemoved.SetResult();
            _faultsRemoved = new(TaskCreationOptions.RunContinuationsAsynchronously);
        }
    }

    /// <summary>Finds the fault for a request. If it is for a single request, it is removed.</summary>
    private Fault? TakeFault(string path)
    {
        if (_faults.Length == 0)
            return null;
        lock (_lock)
        {
            var fault = _faults.LastOrDefault(known => path.Contains(known.Path));
            if (fault?.Injected is { } injected)
            {
                _faults = [.. _faults.Where(known => known != fault)];
                injected.SetResult();
            }
            return fault;
        }
    }

    private static async Task FailAsync(Fault fault, HttpContext context, RequestDelegate next)
    {
        switch (fault.Kind)
        {
            case Kind.Status:
                await Gateway.Error((int)fault.Number, ErrorCode.Fault, "The server was told to fail here.").ExecuteAsync(context);
                break;
            case Kind.Refusal:
                await Gateway.Error(400, (ErrorCode)fault.Number, "The server was told to refuse this.").ExecuteAsync(context);
                break;
            case Kind.Crash:
                throw new InvalidOperationException("The server was told to crash here.");
            case Kind.Page:
                await Results.Content("<html>Please sign in to our network.</html>", "text/html").ExecuteAsync(context);
                break;
            case Kind.Silent:
                await Task.Delay(Timeout.Infinite, context.RequestAborted);
                break;
            default:
                await CorruptResponseAsync(fault, context, next);
                break;
        }
    }

    private static async Task CorruptResponseAsync(Fault fault, HttpContext context, RequestDelegate next)
    {
        var wire = context.Response.Body;
        var buffer = new MemoryStream();
        context.Response.Body = buffer;
        await next(context);
        context.Response.Body = wire;
        // A websocket that has opened and closed meanwhile has no response to corrupt.
        if (context.Response.HasStarted)
            return;
        if (fault.Kind == Kind.Late)
            await fault.Removed.WaitAsync(context.RequestAborted);
        var bytes = buffer.ToArray();
        if (fault.Kind == Kind.Damaged && bytes.Length > 0)
            bytes[bytes.Length / 2] ^= 1;
        context.Response.ContentLength = bytes.Length;
        await wire.WriteAsync(bytes.AsMemory(0, fault.Kind == Kind.Truncated ? bytes.Length / 2 : bytes.Length), context.RequestAborted);
        await wire.FlushAsync(context.RequestAborted);
        if (fault.Kind != Kind.Truncated)
            return;
        // If the connection were closed at once, the half that was written would be lost.
        await Task.Delay(100);
        context.Abort();
    }

    private static Fault? ReadFault(string text)
    {
        var end = text.LastIndexOf('=');
        if (end <= 0)
            return null;
        var path = text[..end];
        var what = text[(end + 1)..];
        if (what.StartsWith("0x") && uint.TryParse(what[2..], NumberStyles.HexNumber, null, out var code))
            return new Fault(path, Kind.Refusal, code);
        if (uint.TryParse(what, out var status))
            return status is >= 400 and < 600 ? new Fault(path, Kind.Status, status) : null;
        return what switch
        {
            "silent" => new Fault(path, Kind.Silent),
            "crash" => new Fault(path, Kind.Crash),
            "half" => new Fault(path, Kind.Truncated),
            "damaged" => new Fault(path, Kind.Damaged),
            "page" => new Fault(path, Kind.Page),
            "late" => new Fault(path, Kind.Late),
            _ => null,
        };
    }
}
