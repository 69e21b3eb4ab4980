using System.Diagnostics.CodeAnalysis;

namespace Tesmira.Features;

/// <summary>Holds received data back for as long as the sound is buffered, so that lips and voice agree. Times are in milliseconds.</summary>
public sealed class SarnetReceiveMotionQueue<T>
{
    private readonly Queue<(T Item, long Arrival)> _items = [];

    public void Enqueue(T item, long timestamp) => _items.Enqueue((item, timestamp));

    public bool TryDequeue(long timestamp, int audioPlayerBufferMilliseconds, [MaybeNullWhen(false)] out T item)
    {
        var isDue = _items.TryPeek(out var head) && timestamp - head.Arrival >= audioPlayerBufferMilliseconds;
        item = isDue ? _items.Dequeue().Item : default;
        return isDue;
    }

    public void Clear() => _items.Clear();
}
