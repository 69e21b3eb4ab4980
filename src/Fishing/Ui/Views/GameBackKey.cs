namespace Tesmira.Fishing;

/// <summary>Gives the back key to what opened last in the game. With nothing open, the key works for the live.</summary>
public sealed class GameBackKey
{
    /// <summary>Calls <paramref name="onPress"/> at each press of the back key, until the result is disposed or something else opens above.</summary>
    public IDisposable Take(Action onPress)
    {
        var taker = new SceneObject("GameBackKey");
        taker.Add<BackKeyTarget>().Presses.Subscribe(_ => onPress()).AddTo(taker);
        return Disposable.Create(() => taker.Destroy());
    }
}
