/*
 * Applies settings that take effect during a live. Init binds the speech toggle and the gain
 * slider to the model, and their handlers update the model, save it and then tell the host through
 * native events. The comment size is not edited here: its link shows the size that
 * LiveSettingsMenuCommentSizePresenter has stored.
 */
namespace Tesmira.Features;

/// <summary>
/// Whether comments are read aloud, their size, and the microphone's gain. Each change is stored at once: the live may end while the menu is open.
/// </summary>
public sealed class LiveSettingsMenuStreamingSettingsPresenter : LiveSettingsMenu<LiveSettingsStreamingSettings>
{
    [Authored]
    private readonly Toggle _textToSpeechToggle;

    [Authored]
    private readonly Slider _micBoostSlider;

    [Authored]
    private readonly TextGraphic _micBoostValue;

    [Authored]
    private readonly LiveSettingsLink _commentSizeButton;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    public override LiveSettingsCategory Category => LiveSettingsCategory.StreamingSettings;
    public override string TitleId => Label.StreamingSettingsSectionTitleStreamingSetting;

    public override void Init()
    {
        base.Init();
        Bind(_textToSpeechToggle, Model.IsEnabledTextToSpeech, SetEnabledTextToSpeech);
        _micBoostSlider.Value = Model.MicBoost;
        _micBoostSlider.Changed.Subscribe(value => SetMicBoostValue((int)value)).AddTo(this);
    }

    public override void Show()
    {
        // Read again whenever the menu shows, because the size may have been changed in its own
        // menu since.
        _commentSizeButton.SetContentLabel(
            LiveSettingsMenuCommentSizePresenter.NameOf((CommentSize.Type)Preference.GetInt(PreferenceKey.LiveSettingCommentSize))
        );
        base.Show();
    }

    private void SetEnabledTextToSpeech(bool value)
    {
        // SaveSettings takes no value, so the model has to be updated before the call.
        Model.IsEnabledTextToSpeech = value;
        SaveSettings();
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeStreamSettingsSpeech(value));
    }

    /// <summary>
    /// Receives the slider's value without its fraction: 2.7 would be stored, shown and sent as 2.
    /// The first event sets the gain in the host, the second only logs the change.
    /// </summary>
    private void SetMicBoostValue(int value)
    {
        Model.MicBoost = value;
        SaveSettings();
        _micBoostValue.Text = $"×{value}";
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMicSetBoostRate(value));
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeStreamSettingsMicBoost(value, isInitial: false));
    }
}
