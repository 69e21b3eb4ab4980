namespace Tesmira.Features;

/// <summary>
/// The button in the corner. It is the microphone: while one is heard it is lit, and the light rises with the
/// voice.
/// </summary>
public sealed class LiveControlUiToolKitLayerView : Component
{
    [Authored]
    private readonly Button _micButton;

    [Authored]
    private readonly SceneObject _micOn;

    [Authored]
    private readonly SceneObject _micMeter;

    /// <summary>Emits whether the microphone is to be muted.</summary>
    public Observable<bool> OnMicToggleButtonTapped => _micButton.Clicked.Select(_ => _micOn.Active);

    public void SetMicMuteToggle(bool micMuted) => _micOn.Active = !micMuted;

    /// <param name="percentage">Below 0 while the microphone is muted.</param>
    public void UpdateLoudnessLevel(int percentage) => _micMeter.LocalScale = new Vector3(1, Math.Clamp(percentage / 100f, 0, 1), 1);
}
