namespace Tesmira.Fishing;

/// <summary>Sends the back key to whatever opened last in the game. With nothing open, the key works for the live.</summary>
public sealed class GameBackKey
{
    /// <summary>Calls <paramref name="onPress"/> at each press of the back key, until the result is disposed or something else opens above.</summary>
    /// <param name="findView">What covers this view gets the key first.</param>
    public IDisposable Take(Action onPress, Func<SceneObject> findView)
    {
        var target = new SceneObject("GameBackKey");
        var backKey = target.Add<BackKeyTarget>();
        backKey.FindPlace = findView;
        backKey.Presses.Subscribe(_ => onPress()).AddTo(target);
        return Disposable.Create(() => target.Destroy());
    }
}
