using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>The features whose values travel beside the motion. The numbers are on the wire.</summary>
public enum SarnetAdditionalDataId
{
    None = 0,
    Profile = 1,
    ProfileYScroll = 2,
    Werewolf = 3,
    GachaResult = 4,
    PresentationImage = 5,
    LiveWhiteBoard = 6,
    GiftDebug = 7,
    FurnitureGachaResult = 8,
    LiveWhiteBoard2 = 9,
}

/// <summary>Small values of features. A value travels once; its id goes on travelling, with an empty text, until it is removed.</summary>
public sealed class AdditionalTrackBuilder
{
    private readonly OrderedDictionary<SarnetAdditionalDataId, string> _values = [];

    public bool IsDirty { get; private set; }

    public void SetAdditionalData(SarnetAdditionalDataId id, string additionalData)
    {
        _values[id] = additionalData;
        IsDirty = true;
    }

    public void RemoveAdditionalData(SarnetAdditionalDataId id) => IsDirty |= _values.Remove(id);

    public AdditionalTrack Build()
    {
        var track = new AdditionalTrack();
        for (var i = 0; i < _values.Count; i++)
        {
            var (id, value) = _values.GetAt(i);
            track.AdditionalDataList.Add(new AdditionalTrack.Types.AdditionalData { Id = (int)id, Value = value });
            _values.SetAt(i, "");
        }
        IsDirty = false;
        return track;
    }

    public void Clear()
    {
        _values.Clear();
        IsDirty = false;
    }
}

/// <summary>The values of the last packet. Read them when <see cref="SarnetMotionSyncService.ReceivedAdditionalData"/> tells of one.</summary>
public sealed class AdditionalTrackConsumer
{
    private AdditionalTrack? _last;

    public void Enqueue(AdditionalTrack additionalTrack) => _last = additionalTrack;

    /// <summary>Null when the sender has removed the id, empty when its value is unchanged.</summary>
    public string? GetAdditionalData(SarnetAdditionalDataId id) => _last?.AdditionalDataList.LastOrDefault(entry => entry.Id == (int)id)?.Value;

    public void Clear() => _last = null;
}
