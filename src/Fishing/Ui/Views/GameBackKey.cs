namespace Tesmira.Fishing;

/// <summary>The back key is for whatever has opened last in the game. With nothing open it is for the live.</summary>
public sealed class GameBackKey
{
    private readonly List<Action> _takers = [];
    private CoverBackKey? _key;

    /// <summary>Until the result is disposed, or somebody else opens above.</summary>
    public IDisposable Take(Action onPress)
    {
        _takers.Add(onPress);
        if (_key == null)
            _key = new SceneObject("GameBackKey").Add<CoverBackKey>();
        Apply();
        return Disposable.Create(() =>
        {
            _takers.Remove(onPress);
            Apply();
        });
    }

    private void Apply()
    {
        if (_key == null)
            return;
        _key.IsTaken = _takers.Count > 0;
        _key.GiveUp = _takers.LastOrDefault();
    }
}
