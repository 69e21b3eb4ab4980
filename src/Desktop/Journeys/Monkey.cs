namespace Tesmira.Desktop;

/// <summary>A user without a plan: taps, drags, types and goes back at random, and so finds the paths that no journey thought of.</summary>
internal sealed class Monkey(int seed)
{
    /// <summary>Seconds for which a screen may offer nothing to touch, as while something loads or a cut scene plays.</summary>
    private const int LongestWait = 45;

    private const int MovesTold = 12;

    private static readonly string[] Words = ["a", "hello", "こんにちは", "0", "-1", "99999999999", " ", "<b>", "🙂", "{0}", new('w', 300)];

    private readonly Random _random = new(seed);
    private readonly List<string> _moves = [];
    private readonly List<SceneObject> _hits = [];

    /// <summary>Fails with the moves that led to the first error in the log, or to a screen without a way out.</summary>
    /// <param name="pause">The most seconds between two moves; with 0 it does not wait for any animation.</param>
    [Step("monkey")]
    public static async Task Play(int seed, int moves, float pause)
    {
        var monkey = new Monkey(seed);
        string? failure = null;
        using var watch = App
            .Log.Written.Where(entry => entry.Level == LogLevel.Error)
            .Subscribe(entry => failure ??= $"{entry.Message}\nAfter: {monkey.Trail}");
        for (var move = 0; move < moves; move++)
        {
            await monkey.MoveAsync();
            await SightSteps.Wait(pause * monkey._random.NextSingle());
        }
        App.Log.Info($"Monkey: {GC.GetTotalMemory(forceFullCollection: true) >> 20} MB are held after {moves} moves.");
        if (failure != null)
            throw new InvalidOperationException(failure);
    }

    private string Trail => string.Join(", ", _moves.TakeLast(MovesTold));

    private async Task MoveAsync()
    {
        var targets = await WaitForTargetsAsync();
        var (target, from, to) = (targets[_random.Next(targets.Length)], AnyPoint(), AnyPoint());
        var word = Words[_random.Next(Words.Length)];
        await (
            _random.Next(100) switch
            {
                < 68 => Note($"tap {target.Parent?.Name}/{target.Name}", AppDriver.TapAsync(MiddleOf(target))),
                < 76 => Note($"tap {from}", AppDriver.TapAsync(from)),
                < 88 => Note($"drag {from} {to}", AppDriver.DragAsync(from, to, 0.2f)),
                < 90 => Note($"pinch {from}", AppDriver.PinchAsync(from, to.X / 2, to.Y / 4, 0.2f)),
                < 95 => Note($"type {word[..Math.Min(word.Length, 11)]}", AppDriver.TypeAsync(word)),
                < 97 => Note("key Enter", AppDriver.PressAsync(Key.Enter)),
                _ => Note("key Escape", AppDriver.PressAsync(Key.Escape)),
            }
        );
    }

    private Task Note(string move, Task doing)
    {
        _moves.Add(move);
        App.Log.Info($"Monkey: {move}");
        return doing;
    }

    /// <summary>Some screens have no control and go on at a tap anywhere.</summary>
    private async Task<SceneObject[]> WaitForTargetsAsync()
    {
        for (var second = 0; second < LongestWait; second++)
        {
            if (Targets() is [_, ..] targets)
                return targets;
            await SightSteps.Wait(1);
            await AppDriver.TapAsync(AnyPoint());
        }
        throw new InvalidOperationException($"Nothing can be touched after: {Trail}");
    }

    /// <summary>What a finger would reach now, in an order that is the same in every run.</summary>
    private SceneObject[] Targets() =>
        [
            .. App
                .Scene.GetAll<Control>()
                .Where(control => control.CanInteract && IsOnTop(control.Owner))
                .Select(control => control.Owner)
                .OrderBy(target => (MiddleOf(target).Y, MiddleOf(target).X)),
        ];

    private bool IsOnTop(SceneObject target)
    {
        var middle = MiddleOf(target);
        _hits.Clear();
        if (new Rect(0, 0, App.Screen.Width, App.Screen.Height).Contains(middle))
            App.Ui.Hit(middle, _hits);
        return _hits is [var top, ..] && top.IsBelow(target);
    }

    private Vector2 AnyPoint() => new(_random.Next(App.Screen.Width), _random.Next(App.Screen.Height));

    private static Vector2 MiddleOf(SceneObject element) => element.Rect.ToScreen(element.Rect.Area.Center);
}
