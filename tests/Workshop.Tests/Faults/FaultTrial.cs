using System.Diagnostics;
using R3;
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.LocalServers;

namespace Tesmira.Workshop;

/// <summary>
/// Opens a piece while one of its calls fails, as a user would: reads what is said, tries again where that is offered, and leaves. Then all
/// is well, and the piece must open and work as ever, and nothing be lost that the servers have confirmed.
/// </summary>
internal sealed class FaultTrial(InProcessServers servers, Piece piece)
{
    /// <summary>Offers of another attempt.</summary>
    private static readonly string[] RetryButtons = ["RetryButton", "DialogOk"];

    /// <summary>How often the user presses the back key before they give up leaving. Two draws may still show their prizes meanwhile.</summary>
    private const int MaxBackPresses = 60;

    /// <summary>After so many notices about a call that keeps failing, the user leaves.</summary>
    private const int MaxNotices = 3;

    /// <summary>Longer than the five seconds after which a live asks for its status again.</summary>
    private const float SecondsForLastCall = 6;

    /// <summary>How long the user still waits after a notice has said what went wrong.</summary>
    private static readonly TimeSpan TimeoutAfterNotice = TimeSpan.FromSeconds(2);

    /// <summary>Frames before the user answers a notice. Meanwhile the piece's own steps can answer one that they expect.</summary>
    private const int FramesToRead = 120;

    private readonly List<string> _notices = [];
    private SceneObject? _reading;
    private long _readUntil;
    private long _lastNoticeTime;
    private Task? _callFailure;
    private int _attempts;
    private IDisposable? _errors;
    private bool _hasShownError;

    /// <summary>The call has come, and failed.</summary>
    private bool HasFailed => _callFailure is { IsCompleted: true };

    /// <summary>Takes the piece while all is well, and lists the ways in which each of its calls can fail, except those on the way to it.</summary>
    public async Task<IReadOnlyList<Fault>> FindFaultsAsync(Bench bench)
    {
        var calls = new List<string>();
        var stop = 0;
        // On a busy machine a response may come too late by itself.
        bench.WhileWaiting = AnswerAsync;
        // The first visit makes calls that later ones don't, so the calls are recorded on the second.
        await TakeAsync(bench);
        // Some pieces replace the whole view, and have no calls to test.
        if (App.Scene.Get<Router>() == null)
            return [];
        await LeaveAsync();
        await bench.ResetAsync();
        servers.Faults.RequestReceived += Note;
        try
        {
            if (await TakeAsync(bench, Forget) is { } failure)
                throw new InvalidOperationException($"'{piece.Name}' fails while all is well: {failure}");
            using var idle = new IdleDetector();
            await idle.WaitAsync();
        }
        finally
        {
            servers.Faults.RequestReceived -= Note;
            bench.WhileWaiting = null;
        }
        if (await LeaveAsync() is { } locked)
            throw new InvalidOperationException($"'{piece.Name}' {locked}");
        lock (calls)
            return [.. from call in calls.Select(Call.Of).Distinct() from kind in Fault.KindsFor(call) select new Fault(piece, stop, call, kind)];

        void Note(string request)
        {
            lock (calls)
                calls.Add(request);
        }

        void Forget(int arrivedAt)
        {
            stop = arrivedAt;
            lock (calls)
                calls.Clear();
        }
    }

    /// <summary>What the user saw while the call failed.</summary>
    public string Summary { get; private set; } = "";

    /// <summary>Opens the piece while this call fails. Completes with what went wrong for the user, or with null.</summary>
    public async Task<string?> TryAsync(Bench bench, Fault fault)
    {
        await bench.ResetAsync();
        var before = UserInventory.Of(servers);
        // Machines that run tests have no microphone, and are told so at each live.
        using var said = HostApp
            .Current.Toasts.Where(static message => !message.IsDone && message.Text != Localizer.GetString(Label.HostNoMicrophone))
            .Subscribe(message => AddNotice(message.Text));
        bench.WhileWaiting = () => WaitAsync(fault);
        servers.Faults.RequestReceived += Count;
        try
        {
            var failure = await TakeAsync(
                bench,
                stop =>
                {
                    if (stop != fault.Place)
                        return;
                    _errors = bench
                        .Get<ErrorHandler>()
                        .OnError.Where(static error => error.ShowType != ShowType.LogOnly)
                        .Subscribe(_ => _hasShownError = true);
                    _callFailure = FailCallAsync(fault);
                }
            );
            if (failure is null)
                await WaitForCallAsync(fault);
            Summary = Describe(fault, failure);
            if (!HasFailed)
                return failure ?? await LeaveAsync();
            if (fault.IsLate)
                // The user goes back instead of waiting, so the response arrives when another window is open.
                await AppDriver.PressAsync(Key.Escape);
            else if (failure != null && _notices.Count == 0 && !_hasShownError && !IsRepeated(fault))
                return $"does not open, without a word: {failure}";
            if (fault.IsPermanent && await LeaveAsync() is { } locked)
                return $"goes on failing, and {locked}";
            servers.Faults.Run("well");
            return await LeaveAsync() ?? await ReturnAsync(bench) ?? await LeaveAsync() ?? await CheckInventoryAsync(bench, before);
        }
        finally
        {
            bench.WhileWaiting = null;
            _errors?.Dispose();
            servers.Faults.RequestReceived -= Count;
            servers.Faults.Run("well");
        }

        void Count(string request)
        {
            if (_callFailure != null && Call.Of(request) == fault.Call)
                Interlocked.Increment(ref _attempts);
        }
    }

    /// <summary>Waits for the call after the last step, since many pieces only make it then.</summary>
    private async Task WaitForCallAsync(Fault fault)
    {
        await Task.WhenAny(App.Frame.Delay(SecondsForLastCall), _callFailure!);
        if (!HasFailed || fault.IsLate)
            return;
        using var idle = new IdleDetector();
        do await idle.WaitAsync();
        while (!HasReadEnough(fault) && await AnswerAsync());
    }

    /// <summary>Whether the program repeats the call silently, so that it succeeds by itself when the servers are well.</summary>
    private bool IsRepeated(Fault fault) => fault.IsPermanent && Volatile.Read(ref _attempts) > 1;

    private bool HasReadEnough(Fault fault) => fault.IsPermanent && _notices.Count >= MaxNotices;

    private Task FailCallAsync(Fault fault)
    {
        if (fault.IsPermanent)
            servers.Faults.Run($"fault {fault.CommandArgument}");
        return servers.Faults.FailOnceAsync(fault.CommandArgument);
    }

    private async Task<string?> CheckInventoryAsync(Bench bench, UserInventory before)
    {
        bench.WhileWaiting = AnswerAsync;
        await bench.OpenPieceAsync(piece with { OpenAsync = static _ => Task.CompletedTask, Window = WindowType.None });
        var now = UserInventory.Of(servers);
        return now.FindLost(before) ?? await now.FindMissingAsync(bench);
    }

    /// <summary>What the user does while a step does not hold: throws when they have enough.</summary>
    private async Task WaitAsync(Fault fault)
    {
        if ((!HasReadEnough(fault) && await AnswerAsync()) || !HasFailed)
            return;
        if (fault.IsLate)
            throw new OperationCanceledException("The user has left.");
        if (_notices.Count > 0 && Stopwatch.GetElapsedTime(_lastNoticeTime) > TimeoutAfterNotice)
            throw new OperationCanceledException("The user was told, and waits no longer.");
    }

    private string Describe(Fault fault, string? failure)
    {
        if (!HasFailed)
            return "is not called again";
        var story =
            fault.IsLate ? "is left meanwhile"
            : failure is null ? "works"
            : "does not open";
        return _notices.Count == 0 ? story : $"{story}; says {string.Join(", ", _notices.Distinct().Select(static words => $"\"{words}\""))}";
    }

    private static async Task<string?> LeaveAsync()
    {
        try
        {
            await WayOut.LeaveAsync(MaxBackPresses);
            return null;
        }
        catch (InvalidOperationException error)
        {
            return $"cannot be left: {error.Message}";
        }
    }

    private async Task<string?> ReturnAsync(Bench bench)
    {
        // The servers are well again, so the user answers every notice and never gives up.
        bench.WhileWaiting = AnswerAsync;
        return await TakeAsync(bench) is { } failure ? $"does not work the next time: {failure}" : null;
    }

    /// <summary>Opens the piece and takes its steps; completes with what went wrong, or with null.</summary>
    /// <param name="arrived">Called at each stop on the way to the piece: with 0 at Home, then where many pieces begin.</param>
    private async Task<string?> TakeAsync(Bench bench, Action<int>? arrived = null)
    {
        var stop = 0;
        using var arrivals = bench.SetupEnded.Subscribe(_ =>
        {
            stop++;
            arrived?.Invoke(stop);
        });
        try
        {
            return await bench.RunAsync(piece with { OpenAsync = OpenAsync });
        }
        catch (Exception error) when (error is InvalidOperationException or OperationCanceledException)
        {
            return error.Message;
        }

        async Task OpenAsync(Bench here)
        {
            // Waits until Home's own calls have ended, which don't count as the piece's.
            using var idle = new IdleDetector();
            await idle.WaitAsync();
            arrived?.Invoke(0);
            await piece.OpenAsync(here);
        }
    }

    /// <summary>Reads a notice and answers it. False when there is none.</summary>
    private async Task<bool> AnswerAsync()
    {
        if (FindAnswer() is not var (answer, text))
            return false;
        if (answer != _reading)
        {
            _reading = answer;
            _readUntil = App.Time.FrameCount + FramesToRead;
        }
        if (App.Time.FrameCount < _readUntil)
            return true;
        AddNotice(text);
        if (await AppDriver.SettleAsync(answer.Name))
            await AppDriver.TapAsync(Controls.MiddleOf(answer));
        return true;
    }

    private void AddNotice(string words)
    {
        _notices.Add(words);
        _lastNoticeTime = Stopwatch.GetTimestamp();
    }

    private static (SceneObject Answer, string Text)? FindAnswer()
    {
        var controls = Controls.InReach();
        if (Array.Find(controls, static control => RetryButtons.Contains(control.Name)) is { } offer)
            return (offer, TextIn(offer.Parent!));
        if (
            App.Scene.Get<NoticeDialog>() is { } notice
            && Array.Find(controls, control => control.Name == "OkButton" && control.IsBelow(notice.Owner)) is { } ok
        )
            return (ok, TextIn(notice.Owner));
        return null;
    }

    /// <summary>The longest text, since the others are labels of buttons.</summary>
    private static string TextIn(SceneObject area) =>
        area.GetAllBelow<TextGraphic>().Select(static text => text.Text.ReplaceLineEndings(" ")).MaxBy(static text => text.Length) ?? "";
}
