namespace Tesmira.Core;

/// <summary>Whether something runs for which windows should wait.</summary>
public sealed class LoadingManager
{
    public ReactiveProperty<bool> Loading { get; } = new(false);

    public void SetLoading(bool loading) => Loading.Value = loading;
}
