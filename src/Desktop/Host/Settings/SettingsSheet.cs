/*
 * Applies the user's choices as they are made, without a confirming step. Each handler stores the
 * new value through Host.ChangeSettings, and the percentage and the buttons are then drawn again
 * from Host.Settings, so storing has to come before drawing. The sheet opens from its front page
 * entry or from an event of the view, and Open records which, because Back depends on it.
 */
using System.Globalization;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Where the user sets the volume, the graphics quality and the language.</summary>
internal sealed class SettingsSheet : HostScreen
{
    [Authored]
    private readonly Slider _slider;

    [Authored]
    private readonly TextGraphic _value;

    [Authored]
    private readonly SceneObject _qualities;

    [Authored]
    private readonly SceneObject _languages;

    /// <summary>Whether the view's own settings have led here. The user goes back to them.</summary>
    private bool _isPartOfViewSettings;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("Settings", "Icons/settings_3_fill", Label.HostSettings, Order: 79, () => Open(isPartOfViewSettings: false))];

    public override void Install()
    {
        // The view's open windows would stay in the former language, so it closes first.
        On("GraphicSettings", "Open", _ => Host.LeaveViewFor(() => Open(isPartOfViewSettings: true)));
        // Applies the stored volume at installation, so it holds even if the sheet is never
        // opened.
        App.Audio.Volume = Host.Settings.Volume;
        // The first value that Changed delivers is dropped, so it can't overwrite the stored
        // volume.
        _slider.Changed.Skip(1).Subscribe(SetVolume).AddTo(this);
    }

    public override void Back()
    {
        base.Back();
        if (_isPartOfViewSettings)
            Host.Launch("Settings");
    }

    private static void SetLanguage(string language)
    {
        Host.ChangeSettings(settings => settings.Language = language);
        // Has to run before the screens are switched below, since their texts are looked up again
        // in the language set here.
        Localizer.Setup(Host.Settings.Region, language, deviceUtil: null);
        Host.SendStateUpdated();
        Host.RepeatProfile();
        // Texts are localised when they are enabled, so open screens are switched off and on again.
        foreach (var screen in Host.Handlers.OfType<HostScreen>().Where(static screen => screen.IsShown))
        {
            screen.Owner.Active = false;
            screen.Owner.Active = true;
        }
        Host.Get<FrontPage>().Fill();
    }

    private static void SetQuality(GraphicQuality quality)
    {
        Host.ChangeSettings(settings => settings.GraphicQuality = quality);
        Host.SendStateUpdated();
    }

    private void SetVolume(float volume)
    {
        App.Audio.Volume = volume;
        // Stored before ShowVolume, which reads the settings and not this argument.
        Host.ChangeSettings(settings => settings.Volume = volume);
        ShowVolume();
    }

    private void Open(bool isPartOfViewSettings)
    {
        _isPartOfViewSettings = isPartOfViewSettings;
        _slider.Value = Host.Settings.Volume;
        ShowVolume();
        ShowChoices();
        Show();
    }

    /// <summary>
    /// Rounds to a whole percentage: 0.456 shows 46. A tie goes to the even number, so 0.125 shows
    /// 12.
    /// </summary>
    private void ShowVolume() => _value.Text = ((int)MathF.Round(Host.Settings.Volume * 100)).ToString(Localizer.Culture);

    private void ShowChoices()
    {
        _qualities.DestroyChildren();
        foreach (var quality in Enum.GetValues<GraphicQuality>())
        {
            var name = LiveSettingsMenuGraphicQualityPresenter.NameOf(quality);
            AddChoice(_qualities, quality.ToString(), name, quality == Host.Settings.GraphicQuality, () => SetQuality(quality));
        }
        _languages.DestroyChildren();
        foreach (var language in Localizer.AvailableLanguageList)
            AddChoice(_languages, language, NameOf(language), language == Host.Settings.Language, () => SetLanguage(language));
    }

    private void AddChoice(SceneObject choices, string name, string text, bool isChosen, Action choose)
    {
        // The template alone marks the chosen button, so a new choice needs new buttons.
        var button = App.Assets.Load<ObjectTemplate>(isChosen ? "Look/GoButton" : "Look/PlainButton")!.Create(choices);
        button.Name = name;
        button.Find("Label")!.Require<TextGraphic>().Text = text;
        On(
            button.Require<Button>(),
            () =>
            {
                choose();
                // Runs after the choice is stored, and destroys the clicked button too. Rebuilding
                // both lists also renames the qualities after a change of language.
                ShowChoices();
            }
        );
    }

    /// <summary>The language's own name for itself, so that everybody finds theirs.</summary>
    private static string NameOf(string language)
    {
        if (Localizer.FindCulture(language) is not { } culture)
            return language;
        // A regional culture gives way to its parent, so "pt-BR" is listed as "Português", without
        // the country.
        return culture.TextInfo.ToTitleCase((culture.IsNeutralCulture ? culture : culture.Parent).NativeName);
    }
}
