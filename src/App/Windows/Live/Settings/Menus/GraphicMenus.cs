/*
 * Lets the user pick graphic quality and frame rate on three pages of the plate. The first links
 * to the other two and shows the present values; those two list their choices, with the present
 * one ticked. A click on a row goes straight to the screen controller, without waiting for the
 * plate to close. The pages read the controller anew in Show, so the links are up to date when the
 * user comes back from a list.
 */
namespace Tesmira.Features;

/// <summary>Links to the menus for quality and frame rate. The screen controller stores both, and tells the host.</summary>
public sealed class LiveSettingsMenuGraphicSettingsPresenter : LiveSettingsMenu
{
    [Authored]
    private readonly LiveSettingsLink _graphicQualityButton;

    [Authored]
    private readonly LiveSettingsLink _targetFrameRateButton;

    [Inject]
    private readonly IScreenController _screenController;

    public override LiveSettingsCategory Category => LiveSettingsCategory.GraphicSettings;
    public override string TitleId => Label.CommonGraphicTitle;

    public override void Show()
    {
        _graphicQualityButton.SetContentLabel(LiveSettingsMenuGraphicQualityPresenter.NameOf(_screenController.CurrentGraphicQuality.CurrentValue));
        _targetFrameRateButton.SetContentLabel(
            LiveSettingsMenuTargetFrameRatePresenter.NameOf(_screenController.PreferredTargetFrameRate.CurrentValue)
        );
        base.Show();
    }
}

public sealed class LiveSettingsMenuGraphicQualityPresenter : LiveSettingsMenu
{
    [Authored]
    private readonly LiveSettingsChoices _choices;

    [Inject]
    private readonly IScreenController _screenController;

    public override LiveSettingsCategory Category => LiveSettingsCategory.GraphicQualitySettings;
    public override string TitleId => Label.CommonGraphicImageQuality;

    /// <summary>
    /// A quality without a case here throws, and since Show lists all values of the enum, that
    /// would keep the whole page from showing: a new member needs its name here first.
    /// </summary>
    public static string NameOf(GraphicQuality graphicQuality) =>
        Localizer.GetString(
            graphicQuality switch
            {
                GraphicQuality.Low => Label.CommonGraphicLowQuality,
                GraphicQuality.Middle => Label.CommonGraphicMidQuality,
                GraphicQuality.High => Label.CommonGraphicHighQuality,
                _ => throw new ArgumentOutOfRangeException(nameof(graphicQuality)),
            }
        );

    public override void Show()
    {
        var qualities = Enum.GetValues<GraphicQuality>().OrderDescending().Select(static quality => ($"Toggle{quality}", NameOf(quality), quality));
        _choices.Show(qualities, _screenController.CurrentGraphicQuality.CurrentValue, _screenController.SetGraphicQuality);
        base.Show();
    }
}

public sealed class LiveSettingsMenuTargetFrameRatePresenter : LiveSettingsMenu
{
    [Authored]
    private readonly LiveSettingsChoices _choices;

    [Inject]
    private readonly IScreenController _screenController;

    public override LiveSettingsCategory Category => LiveSettingsCategory.TargetFrameRateSettings;
    public override string TitleId => Label.CommonGraphicFrameRate;

    /// <summary>
    /// The enum's number is the frame rate itself: a value of 30 gives 30fps.
    /// </summary>
    public static string NameOf(TargetFrameRate rate) => $"{(int)rate}fps";

    public override void Show()
    {
        // Asked again at each Show. Where FPS60 isn't allowed but is still the preferred rate, its
        // row is missing and no row is ticked.
        var rates = Enum.GetValues<TargetFrameRate>().OrderDescending().Where(rate => rate != TargetFrameRate.FPS60 || _screenController.Allow60FPS);
        _choices.Show(
            rates.Select(static rate => ($"Toggle{(int)rate}FPS", NameOf(rate), rate)),
            _screenController.PreferredTargetFrameRate.CurrentValue,
            _screenController.SetTargetFrameRate
        );
        base.Show();
    }
}
