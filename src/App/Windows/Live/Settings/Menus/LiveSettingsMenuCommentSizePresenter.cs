/*
 * Lets the user pick a comment size with a slider, whose value is the number of a
 * CommentSize.Type. Init puts the stored size into the slider and subscribes; SetCommentSize then
 * redraws the sample text and the name, and stores the number under the key that the streaming
 * settings menu reads for its link.
 */
namespace Tesmira.Features;

/// <summary>The size of comments. The explanation is shown in the chosen size, which is stored at once.</summary>
public sealed class LiveSettingsMenuCommentSizePresenter : LiveSettingsMenu
{
    [Authored]
    private readonly TextGraphic _explanationText;

    [Authored]
    private readonly Slider _commentSizeSlider;

    [Authored]
    private readonly TextGraphic _sizeName;

    public override LiveSettingsCategory Category => LiveSettingsCategory.CommentSize;
    public override string TitleId => Label.LiveCommentSize;
    /// <summary>
    /// Skips the first value, so that a subscriber hears of later moves only.
    /// </summary>
    public Observable<int> OnCommentSizeChanged => _commentSizeSlider.Changed.Skip(1).Select(static value => (int)value);

    /// <summary>
    /// A stored number outside the three sizes gives an empty name, not an exception.
    /// </summary>
    public static string NameOf(CommentSize.Type size) =>
        size switch
        {
            CommentSize.Type.Small => Localizer.GetString(Label.StreamingSettingsCommentSizeLabelSmall),
            CommentSize.Type.Medium => Localizer.GetString(Label.StreamingSettingsCommentSizeLabelDefault),
            CommentSize.Type.Large => Localizer.GetString(Label.StreamingSettingsCommentSizeLabelBig),
            _ => "",
        };

    public override void Init()
    {
        // Set before the subscription, so that the slider's initial position is not stored over
        // the user's choice.
        _commentSizeSlider.Value = Preference.GetInt(PreferenceKey.LiveSettingCommentSize);
        _commentSizeSlider.Changed.Subscribe(value => SetCommentSize((CommentSize.Type)value)).AddTo(this);
    }

    private void SetCommentSize(CommentSize.Type size)
    {
        _explanationText.Size = CommentSize.GetFontSize(size);
        _sizeName.Text = NameOf(size);
        Preference.SetInt(PreferenceKey.LiveSettingCommentSize, (int)size);
    }
}
