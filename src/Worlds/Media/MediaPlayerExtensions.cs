namespace Tesmira.Worlds;

internal static class MediaPlayerExtensions
{
    /// <summary>Media that has neither opened nor failed after this time counts as failed.</summary>
    public const float OpenTimeOutSec = 60;

    /// <summary>False after an error, and after <see cref="OpenTimeOutSec"/>.</summary>
    public static async Task<bool> WaitUntilReadyAsync(this MediaPlayer player, CancellationToken cancel) =>
        await App.Frame.Until(() => player.IsReady || player.Error is not null, OpenTimeOutSec, cancel) && player.IsReady;

    public static bool CanSeekTo(this MediaPlayer player, float time) =>
        !player.IsSeeking && time >= 0 && player.SeekableRange is var (start, end) && time >= start && time <= end;

    /// <summary>How many seconds the player is behind this time, less than 0 if it is ahead. In a looping video, the end is close to the beginning.</summary>
    public static float DelayTo(this MediaPlayer player, float time)
    {
        var delay = time - player.Time;
        return player is { Loop: true, SeekableRange.End: > 0 and var length } ? MathF.IEEERemainder(delay, length) : delay;
    }

    public static float DistanceTo(this MediaPlayer player, float time) => MathF.Abs(player.DelayTo(time));

    public static void SeekToLiveEdge(this MediaPlayer player)
    {
        if (!player.IsSeeking && player.SeekableRange.End is > 0 and var edge && edge > player.Time)
            player.Seek(edge);
    }
}
