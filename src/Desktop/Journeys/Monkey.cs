using System.IO.Hashing;
using System.Runtime.InteropServices;

namespace Tesmira.Desktop;

/// <summary>A user without a plan: taps, drags, types and goes back at random, and so finds the paths that no journey thought of.</summary>
internal sealed class Monkey(int seed)
{
    /// <summary>Seconds for which a screen may offer nothing to touch, for example while something loads or a cut scene plays.</summary>
    private const int ControlsTimeoutSeconds = 45;

    private const int MovesInTrail = 12;

    private static readonly string[] Words = ["a", "hello", "こんにちは", "0", "-1", "99999999999", " ", "<b>", "🙂", "{0}", new('w', 300)];

    private readonly Random _random = new(seed);
    private readonly List<string> _moves = [];
    private readonly Dictionary<string, int> _taps = [];

    private string Trail => string.Join(", ", _moves.TakeLast(MovesInTrail));

    /// <summary>Waits until the program is idle before each move, so that the same seed takes the same path as far as possible.</summary>
    [Step("monkey")]
    public static async Task Play(int seed, int moves)
    {
        using var idle = new IdleDetector();
        await PlayAsync(seed, moves, _ => idle.WaitAsync());
    }

    /// <summary>Doesn't wait until the program is idle, which finds more errors, but seldom the same ones again.</summary>
    /// <param name="pause">The maximum number of seconds between two moves; with 0 it does not wait for any animation.</param>
    [Step("monkey")]
    public static Task Play(int seed, int moves, float pause) => PlayAsync(seed, moves, random => SightSteps.Wait(pause * random.NextSingle()));

    /// <summary>Fails with the moves that led to the first error in the log, or to a screen without a way out.</summary>
    private static async Task PlayAsync(int seed, int moves, Func<Random, Task> pause)
    {
        var monkey = new Monkey(seed);
        string? failure = null;
        using var watch = App
            .Log.Written.Where(entry => entry.Level == LogLevel.Error)
            .Subscribe(entry => failure ??= $"{entry.Message}\nAfter: {monkey.Trail}");
        for (var move = 0; move < moves && failure == null; move++)
        {
            // Each move has its own random generator, so that a longer wait before one doesn't change those that follow.
            var random = new Random(monkey._random.Next());
            await pause(random);
            await monkey.MoveAsync(random);
        }
        await pause(monkey._random);
        App.Log.Info($"Monkey: {GC.GetTotalMemory(forceFullCollection: true) >> 20} MB are held after {moves} moves.");
        if (failure != null)
            throw new InvalidOperationException(failure);
    }

    private async Task MoveAsync(Random random)
    {
        var hashSeed = random.Next();
        var from = AnyPoint(random);
        var to = AnyPoint(random);
        var word = Words[random.Next(Words.Length)];
        var choice = random.Next(100);
        var target = (await WaitForControlsAsync(random)).MinBy(control => (_taps.GetValueOrDefault(NameOf(control)), HashOf(control, hashSeed)))!;
        await (
            choice switch
            {
                < 68 => TapAsync(target),
                < 76 => LogMove($"tap {from}", AppDriver.TapAsync(from)),
                < 88 => LogMove($"drag {from} {to}", AppDriver.DragAsync(from, to, 0.2f)),
                < 90 => LogMove($"pinch {from}", AppDriver.PinchAsync(from, to.X / 2, to.Y / 4, 0.2f)),
                < 95 => LogMove($"type {word[..Math.Min(word.Length, 11)]}", AppDriver.TypeAsync(word)),
                < 97 => LogMove("key Enter", AppDriver.PressAsync(Key.Enter)),
                _ => LogMove("key Escape", AppDriver.PressAsync(Key.Escape)),
            }
        );
    }

    private Task TapAsync(SceneObject target)
    {
        CollectionsMarshal.GetValueRefOrAddDefault(_taps, NameOf(target), out _)++;
        return LogMove($"tap {NameOf(target)}", AppDriver.TapAsync(Controls.MiddleOf(target)));
    }

    private Task LogMove(string move, Task doing)
    {
        _moves.Add(move);
        App.Log.Info($"Monkey: {move}");
        return doing;
    }

    /// <summary>Some screens have no control and continue after a tap anywhere.</summary>
    private async Task<SceneObject[]> WaitForControlsAsync(Random random)
    {
        var deadline = new Deadline(ControlsTimeoutSeconds);
        while (!deadline.HasPassed)
        {
            if (Controls.InReach() is [_, ..] controls)
                return controls;
            await SightSteps.Wait(1);
            await AppDriver.TapAsync(AnyPoint(random));
        }
        throw new InvalidOperationException($"Nothing can be touched after: {Trail}");
    }

    private static string NameOf(SceneObject control) => $"{control.Parent?.Name}/{control.Name}";

    /// <summary>A random number made from the control's name. The lowest is chosen, so one control more or less seldom changes the choice.</summary>
    private static uint HashOf(SceneObject control, int hashSeed) =>
        XxHash32.HashToUInt32(MemoryMarshal.AsBytes($"{NameOf(control)}{control.SiblingIndex}".AsSpan()), hashSeed);

    private static Vector2 AnyPoint(Random random) => new(random.Next(App.Screen.Width), random.Next(App.Screen.Height));
}
