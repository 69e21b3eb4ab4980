using Kind = Tesmira.Features.LiveSettingsStreamingLocationKind;

namespace Tesmira.Features;

/// <summary>Where the live takes place.</summary>
public sealed class LiveSettingsStreamingLocationPresenter : LiveSettingsMenu<LiveSettingsStreamingLocation>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly LiveSettingsChoices _choices;

    public override LiveSettingsCategory Category => LiveSettingsCategory.StreamingLocation;
    public override string TitleId => Label.StreamingPrepareSettingStreamingLocation;
    public bool IsEnabled => true;
    public int IconIndex => (int)Model.GetCorrectLocation();

    public override void Show()
    {
        (string, string, Kind)[] locations =
        [
            ("RoomButton", Localizer.GetString(Label.StreamingPrepareSettingRoom), Kind.Room),
            ("BoothButton", Localizer.GetString(Label.StreamingMenuStandardStreaming), Kind.Booth),
            ("WorldLobbyButton", Localizer.GetString(Label.StreamingMenuWorldLobby), Kind.WorldLobby),
        ];
        _choices.Show(locations.SkipLast(Model.WorldLobbyLiveGame is null ? 1 : 0), Model.GetCorrectLocation(), kind => Model.Location = kind);
        base.Show();
    }
}
