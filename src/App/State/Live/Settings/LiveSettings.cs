/*
 * Holds the choices made in the menus for preparing a live, one class for each menu, and keeps
 * them between lives in Preference. Load fills the properties from the stored keys and Save writes
 * them back; changing a property stores nothing by itself. Some values are derived on reading,
 * such as the guest limit or the place that is really available. Two classes need input first: the
 * tweet settings need the account name before Load, and the location needs Init before its
 * availability means anything.
 */
namespace Tesmira.Features;

/// <summary>The settings that one menu edits, and how they are stored for the next live.</summary>
public interface ILiveSettings
{
    /// <summary>
    /// Replaces the current values, so changes that were not saved are lost.
    /// </summary>
    void Load(Preference preference);
    void Save(Preference preference);
}

public sealed class LiveSettingsCollab : ILiveSettings
{
    public bool IsEnabled { get; set; }
    /// <summary>
    /// Not limited here. Save clamps what it stores, while GuestsLimit passes this number on
    /// unchanged.
    /// </summary>
    public int CurrentMaxParticipant { get; set; }
    public bool IsRandomCollab { get; set; }

    /// <summary>Never stored. Null while its field is untouched: a live then keeps the one that it has.</summary>
    public string? CollabPassword { get; set; }

    public void Load(Preference preference)
    {
        // Guests are allowed until the user first stores another choice.
        IsEnabled = preference.GetBool(PreferenceKey.CollabEnable, true);
        CurrentMaxParticipant = preference.GetInt(PreferenceKey.CollabMaxParticipant, CollabConfig.DefaultMaxParticipant);
        IsRandomCollab = preference.GetBool(PreferenceKey.RandomCollab);
        CollabPassword = null;
    }

    /// <summary>Takes the settings of a live. One without guests has no number for them, so the stored number stays.</summary>
    public void Load(Media media)
    {
        IsEnabled = media.Collab.GuestsLimit > 0;
        // With a limit of 0, the number and the random switch keep what they held before, so that
        // switching guests on again starts from those values.
        if (IsEnabled)
        {
            CurrentMaxParticipant = media.Collab.GuestsLimit;
            IsRandomCollab = media.CollabAcceptanceType == Media.CollabAcceptanceTypeRandom;
        }
        CollabPassword = null;
    }

    /// <summary>Stores no more guests than an ordinary live can have: the 99 of April Fools' Day are for this live only.</summary>
    public void Save(Preference preference)
    {
        preference.SetBool(PreferenceKey.CollabEnable, IsEnabled);
        // Only the stored number is clamped: after saving 99, CurrentMaxParticipant and
        // GuestsLimit are still 99. The number is stored even while guests are switched off.
        preference.SetInt(
            PreferenceKey.CollabMaxParticipant,
            Math.Clamp(CurrentMaxParticipant, CollabConfig.MinCollabSettingNum, CollabConfig.MaxCollabSettingNum)
        );
        preference.SetBool(PreferenceKey.RandomCollab, IsRandomCollab);
    }

    /// <summary>
    /// Off is expressed as 0, the same value that Load(Media) reads as off.
    /// </summary>
    public int GuestsLimit => IsEnabled ? CurrentMaxParticipant : 0;
    public int AcceptanceType => IsRandomCollab ? Media.CollabAcceptanceTypeRandom : Media.CollabAcceptanceTypeDefault;
}

public sealed class LiveSettingsLiveTopic : ILiveSettings
{
    public int SelectedLiveTopicId { get; set; }
    public string SelectedLiveTopicName { get; set; } = "";
    /// <summary>
    /// Derived from the id alone, so the name can't switch the topic on. An id of 0 or below means
    /// no topic.
    /// </summary>
    public bool IsEnabled => SelectedLiveTopicId > 0;

    public void Load(Preference preference)
    {
        SelectedLiveTopicId = preference.GetInt(PreferenceKey.LiveSettingsLiveTopicId);
        SelectedLiveTopicName = preference.GetString(PreferenceKey.LiveSettingsLiveTopicName);
    }

    /// <summary>
    /// The id and name belong together and are written together, also when no topic is chosen;
    /// otherwise the earlier choice would come back at the next Load.
    /// </summary>
    public void Save(Preference preference)
    {
        preference.SetInt(PreferenceKey.LiveSettingsLiveTopicId, SelectedLiveTopicId);
        preference.SetString(PreferenceKey.LiveSettingsLiveTopicName, SelectedLiveTopicName);
    }
}

public sealed class LiveSettingsPublicScope : ILiveSettings
{
    /// <summary>
    /// A plain switch that goes to one key and back, with nothing derived from it.
    /// </summary>
    public bool IsAgeRestricted { get; set; }

    public void Load(Preference preference) => IsAgeRestricted = preference.GetBool(PreferenceKey.LivePrepareAgeRestricted);

    public void Save(Preference preference) => preference.SetBool(PreferenceKey.LivePrepareAgeRestricted, IsAgeRestricted);
}

public sealed class LiveSettingsPcStreaming : ILiveSettings
{
    /// <summary>
    /// Switching this doesn't touch PausesCollab or the guest settings; the caller has to keep them
    /// in step.
    /// </summary>
    public bool IsEnabled { get; set; }

    /// <summary>Whether guests were allowed before, and are again when PC streaming is switched off.</summary>
    public bool PausesCollab { get; set; }
    public bool IsShowAvatar { get; set; }
    public bool IsTestLive { get; set; }

    public void Load(Preference preference)
    {
        IsEnabled = preference.GetBool(PreferenceKey.CustomRtmpEnable);
        PausesCollab = preference.GetBool(PreferenceKey.CustomRtmpPausesCollab);
        IsShowAvatar = preference.GetBool(PreferenceKey.CustomRtmpShowAvatar);
        IsTestLive = preference.GetBool(PreferenceKey.CustomRtmpTestLive);
    }

    public void Save(Preference preference)
    {
        preference.SetBool(PreferenceKey.CustomRtmpEnable, IsEnabled);
        // Stored along with the switch, so that a later run that loads PC streaming as on still
        // knows whether to allow guests again.
        preference.SetBool(PreferenceKey.CustomRtmpPausesCollab, PausesCollab);
        preference.SetBool(PreferenceKey.CustomRtmpShowAvatar, IsShowAvatar);
        preference.SetBool(PreferenceKey.CustomRtmpTestLive, IsTestLive);
    }
}

/// <summary>Each linked account has a switch of its own; without an account it is off.</summary>
public sealed class LiveSettingsTweet : ILiveSettings
{
    public bool IsAutoTweet { get; set; }
    public string TwitterScreenName { get; set; } = "";
    /// <summary>
    /// A name of only spaces counts as no account.
    /// </summary>
    public bool IsLinked => !string.IsNullOrWhiteSpace(TwitterScreenName);

    /// <summary>
    /// The name is part of the key, so TwitterScreenName must be set first, and Load called again
    /// when the account changes. An account without a stored choice starts switched on.
    /// </summary>
    public void Load(Preference preference) =>
        IsAutoTweet = IsLinked && preference.GetBool(PreferenceKey.AutoTweetSettingPrefix + TwitterScreenName, true);

    public void Save(Preference preference)
    {
        // Without an account the key would be no more than the prefix, which belongs to nobody.
        if (IsLinked)
            preference.SetBool(PreferenceKey.AutoTweetSettingPrefix + TwitterScreenName, IsAutoTweet);
    }
}

public sealed class LiveSettingsStreamingSettings : ILiveSettings
{
    public bool IsEnabledTextToSpeech { get; set; }
    public int MicBoost { get; set; }

    public void Load(Preference preference)
    {
        IsEnabledTextToSpeech = preference.GetBool(PreferenceKey.LiveSettingTextToSpeech);
        // The boost is 1 until another one is stored.
        MicBoost = preference.GetInt(PreferenceKey.LiveSettingMicBoost, 1);
    }

    public void Save(Preference preference)
    {
        preference.SetBool(PreferenceKey.LiveSettingTextToSpeech, IsEnabledTextToSpeech);
        preference.SetInt(PreferenceKey.LiveSettingMicBoost, MicBoost);
    }
}

/// <summary>
/// Stored as a number: Booth is 0, Room 1 and WorldLobby 2. Reordering the names would change the
/// meaning of stored choices, so new ones belong at the end.
/// </summary>
public enum LiveSettingsStreamingLocationKind
{
    Booth,
    Room,
    WorldLobby,
}

public sealed class LiveSettingsStreamingLocation : ILiveSettings
{
    /// <summary>
    /// True until Init is called, so a chosen room counts as available before that. A world lobby
    /// doesn't, because its game is still null.
    /// </summary>
    private bool _isAvailableRoom = true;

    /// <summary>
    /// The user's choice, whether or not it is available. It is what Save stores, so an unavailable
    /// place is chosen again once it returns; read GetCorrectLocation for the place to use.
    /// </summary>
    public LiveSettingsStreamingLocationKind Location { get; set; }
    public LiveGameForPrepare? WorldLobbyLiveGame { get; private set; }

    /// <summary>
    /// Null means that a place is unavailable. Without a room game GetCorrectLocation gives the
    /// booth, even when the world lobby is chosen and has a game. With a room but no lobby game, a
    /// chosen lobby becomes the room.
    /// </summary>
    public void Init(LiveGameForPrepare? roomLiveGame, LiveGameForPrepare? worldLobbyLiveGame)
    {
        _isAvailableRoom = roomLiveGame is not null;
        WorldLobbyLiveGame = worldLobbyLiveGame;
    }

    /// <summary>The chosen place, or the next best if that isn't available.</summary>
    public LiveSettingsStreamingLocationKind GetCorrectLocation() =>
        !_isAvailableRoom ? LiveSettingsStreamingLocationKind.Booth
        : Location == LiveSettingsStreamingLocationKind.WorldLobby && WorldLobbyLiveGame is null ? LiveSettingsStreamingLocationKind.Room
        : Location;

    public void Load(Preference preference)
    {
        // Older versions kept a switch: room or booth.
        if (preference.HasKey(PreferenceKey.StreamingLocation))
        {
            // While the old key exists it wins, and the newer one isn't read.
            var isRoom = preference.GetBool(PreferenceKey.StreamingLocation);
            Location = isRoom ? LiveSettingsStreamingLocationKind.Room : LiveSettingsStreamingLocationKind.Booth;
            return;
        }

        const int fallback = (int)LiveSettingsStreamingLocationKind.Room;
        Location = (LiveSettingsStreamingLocationKind)preference.GetInt(PreferenceKey.StreamingLocationKind, fallback);
    }

    public void Save(Preference preference)
    {
        // The old switch must go, or Load would keep reading it and ignore the kind stored below.
        preference.DeleteKey(PreferenceKey.StreamingLocation);
        preference.SetInt(PreferenceKey.StreamingLocationKind, (int)Location);
    }
}
