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
    private static readonly string[] Offers = ["RetryButton", "DialogOk"];

    /// <summary>Steps back that somebody takes before they close the program. Two draws may still show their prizes on the way.</summary>
    private const int MaxPresses = 60;

    /// <summary>Whoever has read as many about a call that goes on failing wants to leave.</summary>
    private const int MostNotices = 3;

    /// <summary>A live asks how it is doing every five seconds.</summary>
    private const float SecondsForLastCall = 6;

    /// <summary>Somebody who was told why something does not happen waits no longer for it.</summary>
    private static readonly TimeSpan PatienceAfterNotice = TimeSpan.FromSeconds(2);

    /// <summary>A notice that the piece itself expects is answered by its steps meanwhile.</summary>
    private const int FramesToRead = 120;

    private readonly List<string> _told = [];
    private SceneObject? _reading;
    private long _readUntil;
    private long _lastTold;
    private Task? _struck;
    private int _attempts;
    private IDisposable? _errors;
    private bool _hasShownError;

    /// <summary>The call has come, and failed.</summary>
    private bool IsStruck => _struck is { IsCompleted: true };

    /// <summary>How a call can fail that the piece makes while all is well, from where it is more than the way to it.</summary>
    public async Task<IReadOnlyList<Fault>> FindFaultsAsync(Bench bench)
    {
        var calls = new List<string>();
        var place = 0;
        // On a busy machine an answer may come too late by itself.
        bench.WhileWaiting = AnswerAsync;
        // What only a new user's first visit asks for would hide what every visit does.
        await TakeAsync(bench);
        // Some pieces take the whole program off the bench.
        if (App.Scene.Get<Router>() == null)
            return [];
        await LeaveAsync();
        await bench.ResetAsync();
        servers.Faults.RequestReceived += Note;
        try
        {
            if (await TakeAsync(bench, Forget) is { } failure)
                throw new InvalidOperationException($"'{piece.Name}' fails while all is well: {failure}");
            using var calm = new IdleDetector();
            await calm.WaitAsync();
        }
        finally
        {
            servers.Faults.RequestReceived -= Note;
            bench.WhileWaiting = null;
        }
        if (await LeaveAsync() is { } locked)
            throw new InvalidOperationException($"'{piece.Name}' {locked}");
        lock (calls)
            return [.. from call in calls.Select(Call.Of).Distinct() from kind in Fault.KindsFor(call) select new Fault(piece, place, call, kind)];

        void Note(string request)
        {
            lock (calls)
                calls.Add(request);
        }

        void Forget(int arrivedAt)
        {
            place = arrivedAt;
            lock (calls)
                calls.Clear();
        }
    }

    /// <summary>What the user saw while the call failed.</summary>
    public string Story { get; private set; } = "";

    /// <summary>Completes with what is no good, or with null.</summary>
    public async Task<string?> TryAsync(Bench bench, Fault fault)
    {
        await bench.ResetAsync();
        var before = Belongings.Of(servers);
        // Machines that run tests have no microphone, and are told so at each live.
        using var said = HostApp
            .Current.Toasts.Where(static message => !message.IsDone && message.Message != Localizer.GetString(Label.HostNoMicrophone))
            .Subscribe(message => Hear(message.Message));
        bench.WhileWaiting = () => WaitAsync(fault);
        servers.Faults.RequestReceived += Count;
        try
        {
            var failure = await TakeAsync(
                bench,
                place =>
                {
                    if (place != fault.Place)
                        return;
                    _errors = bench
                        .Get<ErrorHandler>()
                        .OnError.Where(static error => error.ShowType != ShowType.LogOnly)
                        .Subscribe(_ => _hasShownError = true);
                    _struck = StrikeAsync(fault);
                }
            );
            if (failure is null)
                await RestAsync(fault);
            Story = Tell(fault, failure);
            if (!IsStruck)
                return failure ?? await LeaveAsync();
            if (fault.IsLate)
                // Whoever has no wish to wait goes back, and the answer finds another window.
                await AppDriver.PressAsync(Key.Escape);
            else if (failure != null && _told.Count == 0 && !_hasShownError && !IsRepeated(fault))
                return $"does not open, without a word: {failure}";
            if (fault.GoesOn && await LeaveAsync() is { } locked)
                return $"goes on failing, and {locked}";
            servers.Faults.Run("well");
            return await LeaveAsync() ?? await ReturnAsync(bench) ?? await LeaveAsync() ?? await CheckBelongingsAsync(bench, before);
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
            if (_struck != null && Call.Of(request) == fault.Call)
                Interlocked.Increment(ref _attempts);
        }
    }

    /// <summary>Many pieces are only opened, and call when their last step is taken.</summary>
    private async Task RestAsync(Fault fault)
    {
        await Task.WhenAny(App.Frame.Delay(SecondsForLastCall), _struck!);
        if (!IsStruck || fault.IsLate)
            return;
        using var calm = new IdleDetector();
        do await calm.WaitAsync();
        while (!HasReadEnough(fault) && await AnswerAsync());
    }

    /// <summary>What the program asks for again and again without a word comes by itself when the servers are well.</summary>
    private bool IsRepeated(Fault fault) => fault.GoesOn && Volatile.Read(ref _attempts) > 1;

    private bool HasReadEnough(Fault fault) => fault.GoesOn && _told.Count >= MostNotices;

    private Task StrikeAsync(Fault fault)
    {
        if (fault.GoesOn)
            servers.Faults.Run($"fault {fault.How}");
        return servers.Faults.FailOnceAsync(fault.How);
    }

    private async Task<string?> CheckBelongingsAsync(Bench bench, Belongings before)
    {
        bench.WhileWaiting = AnswerAsync;
        await bench.OpenPieceAsync(piece with { OpenAsync = static _ => Task.CompletedTask, Window = WindowType.None });
        var now = Belongings.Of(servers);
        return now.FindLost(before) ?? await now.FindMissingAsync(bench);
    }

    /// <summary>What the user does while a step does not hold: throws when they have enough.</summary>
    private async Task WaitAsync(Fault fault)
    {
        if ((!HasReadEnough(fault) && await AnswerAsync()) || !IsStruck)
            return;
        if (fault.IsLate)
            throw new OperationCanceledException("The user has left.");
        if (_told.Count > 0 && Stopwatch.GetElapsedTime(_lastTold) > PatienceAfterNotice)
            throw new OperationCanceledException("The user was told, and waits no longer.");
    }

    private string Tell(Fault fault, string? failure)
    {
        if (!IsStruck)
            return "is not called again";
        var story =
            fault.IsLate ? "is left meanwhile"
            : failure is null ? "works"
            : "does not open";
        return _told.Count == 0 ? story : $"{story}; says {string.Join(", ", _told.Distinct().Select(static words => $"\"{words}\""))}";
    }

    private static async Task<string?> LeaveAsync()
    {
        try
        {
            await WayOut.LeaveAsync(MaxPresses);
            return null;
        }
        catch (InvalidOperationException error)
        {
            return $"cannot be left: {error.Message}";
        }
    }

    private async Task<string?> ReturnAsync(Bench bench)
    {
        // Now there is no reason to give up, whatever is said.
        bench.WhileWaiting = AnswerAsync;
        return await TakeAsync(bench) is { } failure ? $"does not work the next time: {failure}" : null;
    }

    /// <summary>Opens the piece and takes its steps; completes with what went wrong, or with null.</summary>
    /// <param name="arrived">Hears of each place on the way: of Home with 0, and then where many pieces begin.</param>
    private async Task<string?> TakeAsync(Bench bench, Action<int>? arrived = null)
    {
        var place = 0;
        using var arrivals = bench.SetupEnded.Subscribe(_ =>
        {
            place++;
            arrived?.Invoke(place);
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
            // What Home still has to do is no call of the piece.
            using var calm = new IdleDetector();
            await calm.WaitAsync();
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
        Hear(text);
        if (await AppDriver.SettleAsync(answer.Name))
            await AppDriver.TapAsync(Controls.MiddleOf(answer));
        return true;
    }

    private void Hear(string words)
    {
        _told.Add(words);
        _lastTold = Stopwatch.GetTimestamp();
    }

    private static (SceneObject Answer, string Text)? FindAnswer()
    {
        var controls = Controls.InReach();
        if (Array.Find(controls, static control => Offers.Contains(control.Name)) is { } offer)
            return (offer, TextIn(offer.Parent!));
        if (
            App.Scene.Get<NoticeDialog>() is { } notice
            && Array.Find(controls, control => control.Name == "OkButton" && control.IsBelow(notice.Owner)) is { } ok
        )
            return (ok, TextIn(notice.Owner));
        return null;
    }

    /// <summary>The longest, since the others stand on buttons.</summary>
    private static string TextIn(SceneObject place) =>
        place.GetAllBelow<TextGraphic>().Select(static text => text.Text.ReplaceLineEndings(" ")).MaxBy(static text => text.Length) ?? "";
}
