namespace Tesmira.Core;

/// <summary>
/// One bag of subscriptions for all windows. It is emptied whenever a window is switched off, so what is put in lives at most
/// until then.
/// </summary>
public sealed class DisposableHelper
{
    private CompositeDisposable _disposables = [];

    public void Add(IDisposable subscription) => _disposables.Add(subscription);

    public void Clear()
    {
        var old = _disposables;
        _disposables = [];
        old.Dispose();
    }
}
