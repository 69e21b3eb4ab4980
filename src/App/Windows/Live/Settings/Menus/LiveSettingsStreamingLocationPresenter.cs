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

    public static string NameOf(Kind location) =>
        Localizer.GetString(
            location switch
            {
                Kind.Room => Label.StreamingPrepareSettingRoom,
                Kind.WorldLobby => Label.StreamingMenuWorldLobby,
                _ => Label.StreamingMenuStandardStreaming,
            }
        );

    public override void Show()
    {
        (string, string, Kind)[] locations =
        [
            ("RoomButton", NameOf(Kind.Room), Kind.Room),
            ("BoothButton", NameOf(Kind.Booth), Kind.Booth),
            ("WorldLobbyButton", NameOf(Kind.WorldLobby), Kind.WorldLobby),
        ];
        _choices.Show(locations.SkipLast(Model.WorldLobbyLiveGame is null ? 1 : 0), Model.GetCorrectLocation(), kind => Model.Location = kind);
        base.Show();
    }
}
