using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>The features whose values are sent along with the motion. The numbers are part of the protocol.</summary>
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

/// <summary>
/// Sends small values of features. Each value is repeated regularly, for viewers who join late or were disconnected. In
/// between, only its id is sent, with an empty text, until the value is removed.
/// </summary>
public sealed class AdditionalTrackBuilder
{
    private const int ResendMilliseconds = 5000;

    /// <summary>A large value, such as an image, is repeated less often.</summary>
    private const int MaxCharactersPerMillisecond = 20;

    private readonly OrderedDictionary<SarnetAdditionalDataId, Entry> _values = [];

    public bool IsDirty { get; private set; }

    /// <param name="once">Sends the value only once, for events rather than states.</param>
    public void SetAdditionalData(SarnetAdditionalDataId id, string additionalData, bool once = false)
    {
        _values[id] = new Entry(additionalData, once, NextAt: 0);
        IsDirty = true;
    }

    public void RemoveAdditionalData(SarnetAdditionalDataId id) => IsDirty |= _values.Remove(id);

    public AdditionalTrack Build()
    {
        var track = new AdditionalTrack();
        for (var i = 0; i < _values.Count; i++)
        {
            var (id, entry) = _values.GetAt(i);
            var isDue = Environment.TickCount64 >= entry.NextAt;
            track.AdditionalDataList.Add(new AdditionalTrack.Types.AdditionalData { Id = (int)id, Value = isDue ? entry.Value : "" });
            if (isDue)
                _values.SetAt(i, entry with { NextAt = entry.Once ? long.MaxValue : Environment.TickCount64 + ResendDelayOf(entry.Value) });
        }
        IsDirty = false;
        return track;
    }

    public void Clear()
    {
        _values.Clear();
        IsDirty = false;
    }

    private static int ResendDelayOf(string value) => Math.Max(ResendMilliseconds, value.Length / MaxCharactersPerMillisecond);

    private readonly record struct Entry(string Value, bool Once, long NextAt);
}

/// <summary>The values of the last packet. Read them when <see cref="SarnetMotionSyncService.ReceivedAdditionalData"/> emits.</summary>
public sealed class AdditionalTrackConsumer
{
    private AdditionalTrack? _last;

    public void Enqueue(AdditionalTrack additionalTrack) => _last = additionalTrack;

    /// <summary>Null when the sender has removed the id, empty while its value is not repeated.</summary>
    public string? GetAdditionalData(SarnetAdditionalDataId id) => _last?.AdditionalDataList.LastOrDefault(entry => entry.Id == (int)id)?.Value;

    public void Clear() => _last = null;
}
