/*
 * Measures what receiving the guests' motion costs while the live that OnAir starts goes on. SetUp
 * adds three guests, waits until four avatars have a character and are unlocked, and only then
 * builds the packets, because each is addressed by a guest's id. They are built ahead so that
 * BeforeFrame has nothing to do but hand over finished bytes.
 */
using Tesmira.Avatars;
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>An owner with three guests, whose packets are opened, shown and passed on ten times a second. Without drawing.</summary>
public sealed class LiveWithFourAvatars : OnAir
{
    private const int FramesPerPacket = 6;
    /// <summary>
    /// Indexed by step, then by guest; the innermost array is one packet.
    /// </summary>
    private byte[][][] _packets = [];
    private CollabSyncService _collab = null!;

    public override void SetUp()
    {
        base.SetUp();
        Finish(HostApp.Current.Servers.SendCommandAsync("guests 3"));
        Finish(
            App.Frame.Until(() =>
                App.Scene.GetAll<AvatarModerator>().Count(avatar => avatar.CharacterView != null && !avatar.IsLocked.CurrentValue) == 4
            )
        );
        _collab = Get<CollabSyncService>();
        _packets = [.. Enumerable.Range(0, 20).Select(step => Get<LiveService>().CollabUsers.Select(guest => Packet(guest.PumloId, step)).ToArray())];
    }

    public override void BeforeFrame()
    {
        // Frames 0, 6 and 12 send steps 0, 1 and 2; frame 120 starts again at step 0.
        if (App.Time.FrameCount % FramesPerPacket == 0)
            foreach (var packet in _packets[App.Time.FrameCount / FramesPerPacket % _packets.Length])
                _collab.ReceiveRawData(packet);
    }

    private static byte[] Packet(string guest, int step)
    {
        var builder = new MotionDataBuilder(useCameraMap: true);
        // One full sine wave over the 20 steps, so step 19 leads back to step 0 without a jump.
        var wave = MathF.Sin(step * MathF.Tau / 20);
        var face = BlendShapeLocation.SupportedNameList.ToDictionary(name => name, _ => 0.4f + 0.4f * wave);
        builder
            .GetOrCreateAvatarMotionTrackBuilder(guest)!
            .EnqueueAvatarFaceMotion(new Vector3(0.02f * wave), Rotations.FromAngles(10 * wave, 20 * wave, 90), face);
        return SarnetUtil.CreateSendData(builder.Build());
    }
}
