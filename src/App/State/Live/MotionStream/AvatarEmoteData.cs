using Emote = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types.Emote;

namespace Tesmira.Features;

/// <summary>An emote as it is sent in the motion stream.</summary>
/// <param name="PlayVersion">Counts the sender's emotes, so that each is played once.</param>
/// <param name="PartsSetId">The item that grants it.</param>
/// <param name="Id">The id of a whole-body emote; for a gesture the item's id again.</param>
public sealed record AvatarEmoteData(int PlayVersion, int PartsSetId, int Id)
{
    /// <summary>Makes the record of a gesture, which has no id but its item's.</summary>
    public AvatarEmoteData(int playVersion, int partsSetId)
        : this(playVersion, partsSetId, partsSetId) { }

#pragma warning disable CS0612 // other programs still read the id, though it is marked obsolete
    public static AvatarEmoteData From(Emote emote) => new(emote.PlayVersion, emote.PartsSetId, emote.Id);

    public Emote ToProtobuf() =>
        new()
        {
            PlayVersion = PlayVersion,
            Id = Id,
            PartsSetId = PartsSetId,
        };
#pragma warning restore CS0612
}
