/*
 * Offers the places where a live can be held and writes the chosen one to the model. Show builds
 * the choices anew, since the lobby is offered only when the model has a game for it.
 */
using Kind = Tesmira.Features.LiveSettingsStreamingLocationKind;

namespace Tesmira.Features;

/// <summary>Where the live takes place.</summary>
public sealed class LiveSettingsStreamingLocationPresenter : LiveSettingsMenu<LiveSettingsStreamingLocation>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly LiveSettingsChoices _choices;

    /// <summary>Says how to get to the other world, in which no live begins.</summary>
    [Authored]
    private readonly SceneObject _wayToBeach;

    public override LiveSettingsCategory Category => LiveSettingsCategory.StreamingLocation;
    public override string TitleId => Label.StreamingPrepareSettingStreamingLocation;
    public bool IsEnabled => true;
    /// <summary>
    /// The enum's number serves as the icon's index, so the order of Kind must match the order of
    /// the icons.
    /// </summary>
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
        var hasLobby = Model.WorldLobbyLiveGame is not null;
        // The lobby has to stay last in the array, because SkipLast(1) is what removes it: without
        // a lobby game, three places become two. The selection comes from GetCorrectLocation and
        // not from the raw Location.
        _choices.Show(locations.SkipLast(hasLobby ? 0 : 1), Model.GetCorrectLocation(), kind => Model.Location = kind);
        _wayToBeach.Active = hasLobby;
        base.Show();
    }
}
