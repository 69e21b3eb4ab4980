namespace Tesmira.Features;

/// <summary>Forwards a world's requests to the live window.</summary>
public sealed class LiveWindowWorldUIService : IWorldUI
{
    private readonly ReactiveProperty<bool> _shouldShowWorldUI = new(false, equalityComparer: null);
    private readonly Subject<Unit> _onShouldShowWorldSetting = new();

    /// <summary>Emits at once, and each time that the world sets the value, even if it stays the same.</summary>
    public Observable<bool> ShouldShowWorldUI => _shouldShowWorldUI;

    public bool IsShown => _shouldShowWorldUI.Value;

    public Observable<Unit> OnShouldShowWorldSetting => _onShouldShowWorldSetting;

    public void OnShowWorldUI() => _shouldShowWorldUI.OnNext(true);

    public void OnHideWorldUI() => _shouldShowWorldUI.OnNext(false);

    public void OnShowWorldSettingForDefaultUI() => _onShouldShowWorldSetting.OnNext(default);
}
