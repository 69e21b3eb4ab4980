namespace Tesmira.Features;

/// <summary>Writes the user's emotes into the motion stream, each with a number by which viewers play it once.</summary>
public sealed class AvatarEmoteSender(AppDataHolder appDataHolder, ElasticMotionSyncService elasticMotionSyncService)
{
    /// <summary>Begins where no earlier program of the user did: viewers who still know its last emote would skip the same number.</summary>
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
