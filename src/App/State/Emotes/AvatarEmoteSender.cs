namespace Tesmira.Features;

/// <summary>Writes the user's emotes into the motion stream. Each has a version number, so that viewers play it only once.</summary>
public sealed class AvatarEmoteSender(AppDataHolder appDataHolder, ElasticMotionSyncService elasticMotionSyncService)
{
    /// <summary>Starts at the current time, so that it differs after a restart: viewers skip an emote whose version they already know.</summary>
    private int _emotePlayVersion = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public void SendAvatarEmote(PlayAvatarEmoteParameter playParameter)
    {
        var version = ++_emotePlayVersion;
        var emote = playParameter.AvatarEmoteContainer.AvatarEmote;
        var track = elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(appDataHolder.PumloId);
        if (emote.EmoteKind == AvatarEmoteKind.WholeEmote)
            track?.SetWholeEmote(new AvatarEmoteData(version, emote.PartsSetId, emote.WholeEmoteId));
        else
            track?.SetGestureEmote(new AvatarEmoteData(version, emote.PartsSetId));
    }
}
