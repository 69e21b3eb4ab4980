namespace Tesmira.Worlds;

internal static class MediaPlayerExtensions
{
    /// <summary>Media that has neither opened nor failed after this time counts as failed.</summary>
    public const float OpenTimeOutSec = 60;

    /// <summary>A film that is a little early or late plays so much slower or faster, which nobody hears.</summary>
    private const float MaxSpeedChange = 0.05f;
    private const float UnseenDelaySec = 0.1f;

    /// <summary>Within this time the speed makes up for a small delay.</summary>
    private const float AdjustmentSec = 6;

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

    /// <summary>Adjusts the speed so that a film that runs elsewhere, and is at this time now, is soon in step.</summary>
    public static void Approach(this MediaPlayer player, float time)
    {
        var delay = player.DelayTo(time);
        player.Speed = MathF.Abs(delay) < UnseenDelaySec ? 1 : 1 + Math.Clamp(delay / AdjustmentSec, -MaxSpeedChange, MaxSpeedChange);
    }

    public static void SeekToLiveEdge(this MediaPlayer player)
    {
        if (!player.IsSeeking && player.SeekableRange.End is > 0 and var edge && edge > player.Time)
            player.Seek(edge);
    }
}
