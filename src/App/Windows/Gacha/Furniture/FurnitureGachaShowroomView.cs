namespace Tesmira.Features;

/// <summary>The joystick and the buttons for a room that runs in this window, without a live.</summary>
public sealed class FurnitureGachaShowroomView : WorldControls, IWorldUI, IWorldInformation
{
    /// <summary>Whether the user has an avatar to steer.</summary>
    public ReactiveProperty<bool> ShouldShow { get; } = new();
    public Observable<Unit> OnOpenWorldInformation => Observable.Never<Unit>();

    public void OnShowWorldUI() => ShouldShow.Value = true;

    public void OnHideWorldUI() => ShouldShow.Value = false;

    // A room has neither settings nor an information page.
    public void OnShowWorldSettingForDefaultUI() { }

    public void SetVisibility(bool isVisibility) { }
}
