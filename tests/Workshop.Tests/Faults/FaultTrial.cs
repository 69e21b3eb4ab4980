using System.Diagnostics;
using R3;
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.LocalServers;

namespace Tesmira.Workshop;

/// <summary>
/// Opens a piece while one of its calls fails, as a user would: reads what is said, tries again where that is offered, and leaves. Then all
/// is well, and the piece must open and work as ever.
/// </summary>
internal sealed class FaultTrial(Bench bench, Behaviour servers, Piece piece)
{
    /// <summary>Offers of another attempt.</summary>
    private static readonly string[] Offers = ["RetryButton", "DialogOk"];

    /// <summary>Steps back that somebody takes before they close the program.</summary>
    private const int MostPresses = 12;

    /// <summary>Somebody who was told why something does not happen waits no longer for it.</summary>
    private static readonly TimeSpan PatienceAfterNotice = TimeSpan.FromSeconds(2);

    private readonly List<string> _told = [];
    private long _lastTold;

    /// <summary>Which calls the piece makes while all is well, from where it is more than the way to it.</summary>
    public async Task<IReadOnlyList<Call>> FindCallsAsync()
    {
        var calls = new List<string>();
        // What only a new user's first visit asks for would hide what every visit does.
        await TakeAsync();
        await bench.ForgetAsync();
        using var calm = new Calm();
        servers.Asked += Note;
        try
        {
            if (await TakeAsync(Forget) is { } failure)
                throw new InvalidOperationException($"'{piece.Name}' fails while all is well: {failure}");
            await calm.WaitAsync();
        }
        finally
        {
            servers.Asked -= Note;
        }
        lock (calls)
            return [.. calls.Select(Call.Of).Distinct()];

        void Note(string request)
        {
            lock (calls)
                calls.Add(request);
        }

        void Forget()
        {
            lock (calls)
                calls.Clear();
        }
    }

    /// <summary>What the user saw while the call failed.</summary>
    public string Story { get; private set; } = "";

    /// <summary>Completes with what is no good, or with null.</summary>
    public async Task<string?> TryAsync(Fault fault)
    {
        var isLate = fault.Kind == "late";
        await bench.ForgetAsync();
        Task? struck = null;
        using var said = HostApp.Current.Said.Subscribe(message => Hear(message.Message));
        bench.WhileWaiting = () => isLate && struck is { IsCompleted: true } ? throw new OperationCanceledException("It was left.") : ReadAsync();
        try
        {
            var failure = await TakeAsync(() =>
            {
                // The last place to arrive at counts.
                servers.Obey("well");
                struck = servers.FailOnceAsync($"{fault.Call.Path}={fault.Kind}");
            });
            var isStruck = struck is { IsCompleted: true };
            Story = Tell(fault, isStruck, failure);
            if (!isStruck)
                return failure;
            if (isLate)
                // Whoever has no wish to wait goes back, and the answer finds another window.
                await AppDriver.PressAsync(Key.Escape);
            else if (failure != null && _told.Count == 0)
                return $"does not open, without a word: {failure}";
            servers.Obey("well");
            return await LeaveAsync() ?? await ReturnAsync();
        }
        finally
        {
            bench.WhileWaiting = null;
            servers.Obey("well");
        }
    }

    private string Tell(Fault fault, bool isStruck, string? failure)
    {
        if (!isStruck)
            return "is not called again";
        var story =
            fault.Kind == "late" ? "is left meanwhile"
            : failure is null ? "works"
            : "does not open";
        return _told.Count == 0 ? story : $"{story}; says {string.Join(", ", _told.Distinct().Select(static words => $"\"{words}\""))}";
    }

    private static async Task<string?> LeaveAsync()
    {
        try
        {
            await WayOut.LeaveAsync(MostPresses);
            return null;
        }
        catch (InvalidOperationException error)
        {
            return $"cannot be left: {error.Message}";
        }
    }

    private async Task<string?> ReturnAsync()
    {
        _told.Clear();
        bench.WhileWaiting = ReadAsync;
        return await TakeAsync() is { } failure ? $"does not work the next time: {failure}" : null;
    }

    /// <summary>Opens the piece and takes its steps; completes with what went wrong, or with null.</summary>
    /// <param name="arrived">Runs where the piece begins to be more than the way to it, and maybe on that way too.</param>
    private async Task<string?> TakeAsync(Action? arrived = null)
    {
        using var arrivals = bench.Arrived.Subscribe(_ => arrived?.Invoke());
        try
        {
            return await bench.TakeAsync(piece with { LayAsync = LayAsync });
        }
        catch (Exception error) when (error is InvalidOperationException or OperationCanceledException)
        {
            return error.Message;
        }

        async Task LayAsync(Bench here)
        {
            // What Home still has to do is no call of the piece.
            using var calm = new Calm();
            await calm.WaitAsync();
            arrived?.Invoke();
            await piece.LayAsync(here);
        }
    }

    /// <summary>Reads a notice and answers it.</summary>
    private async Task ReadAsync()
    {
        if (FindAnswer() is var (answer, text))
        {
            Hear(text);
            if (await AppDriver.SettleAsync(answer.Name))
                await AppDriver.TapAsync(Controls.MiddleOf(answer));
        }
        else if (_told.Count > 0 && Stopwatch.GetElapsedTime(_lastTold) > PatienceAfterNotice)
            throw new OperationCanceledException("The user was told, and waits no longer.");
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
