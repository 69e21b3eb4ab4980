namespace Tesmira.Features;

/// <summary>Passes on to the live window what its world asks of it.</summary>
public sealed class LiveWindowWorldUIService : IWorldUI
{
    private readonly ReactiveProperty<bool> _shouldShowWorldUI = new(false, equalityComparer: null);
    private readonly Subject<Unit> _onShouldShowWorldSetting = new();

    /// <summary>At once, and each time that the world says so, also when nothing changes.</summary>
    public Observable<bool> ShouldShowWorldUI => _shouldShowWorldUI;

    public bool IsShown => _shouldShowWorldUI.Value;

    public Observable<Unit> OnShouldShowWorldSetting => _onShouldShowWorldSetting;

    public void OnShowWorldUI() => _shouldShowWorldUI.OnNext(true);

    public void OnHideWorldUI() => _shouldShowWorldUI.OnNext(false);

    public void OnShowWorldSettingForDefaultUI() => _onShouldShowWorldSetting.OnNext(default);
}
