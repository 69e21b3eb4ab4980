namespace Engine;

/// <summary>A tween that reads its start value when it begins, and passes it on with the progress at each step.</summary>
internal sealed class TweenFrom<T>(Func<T> read, Action<T, float> write, float seconds) : Tween(seconds)
    where T : struct
{
    private T _from;

    private protected override void Begin() => _from = read();

    private protected override void Apply(float progress) => write(_from, progress);
}
