/*
 * Checks how received voice is buffered and decoded. Two tests fill a JitterBuffer directly with
 * constant frames, so that the output shows which frames were played; the third sends packets
 * through a VoicePlayer, first noise and then real Opus.
 */
using Concentus;
using Concentus.Enums;
using Tesmira.Desktop;

public class VoicePlayerTests
{
    private const int FrameLength = 960;

    [Fact]
    public void Excess_sound_is_dropped_so_that_the_delay_stays_short()
    {
        var buffer = new JitterBuffer();
        // Each frame is filled with its own number, so a maximum of 100 proves that the newest
        // frame was kept and the older ones were dropped.
        for (var frame = 1; frame <= 100; frame++)
            buffer.Write([.. Enumerable.Repeat((float)frame, FrameLength)]);

        var output = new float[2 * JitterBuffer.SampleRate];
        buffer.AddTo(output);

        // The output holds two channels, hence the division by 2 before samples are turned into
        // milliseconds.
        Assert.InRange(output.Count(sample => sample != 0) / 2 * 1000 / JitterBuffer.SampleRate, 80, 160);
        Assert.Equal(100, output.Max());
    }

    [Fact]
    public void After_a_gap_the_buffer_fills_before_it_plays_again()
    {
        var buffer = new JitterBuffer();
        // Three frames are held back and the fourth starts the sound. That round asks for more
        // than is stored, the buffer runs dry, and the filling begins again.
        var sounds = Enumerable
            .Range(0, 8)
            .Select(_ =>
            {
                var output = new float[JitterBuffer.SampleRate];
                buffer.Write([.. Enumerable.Repeat(1f, FrameLength)]);
                buffer.AddTo(output);
                return output.Max();
            });

        Assert.Equal([0, 0, 0, 1, 0, 0, 0, 1], sounds.ToList());
    }

    [Fact]
    public void Broken_frames_are_ignored_and_later_ones_play_again()
    {
        OpusCodecFactory.AttemptToUseNativeLibrary = false;
        var player = new VoicePlayer();
        // The fixed seed makes the noise the same in each run; its lengths go from 0 to 99 bytes.
        var random = new Random(1);
        var output = new float[2 * FrameLength];
        for (var frame = 0; frame < 2000; frame++)
        {
            var noise = new byte[random.Next(100)];
            random.NextBytes(noise);
            player.Receive([1, 0, 0, 0, .. noise]);
        }

        var encoder = OpusCodecFactory.CreateEncoder(JitterBuffer.SampleRate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        var tone = Enumerable.Range(0, FrameLength).Select(i => 0.5f * MathF.Sin(i * MathF.Tau / 96)).ToArray();
        var packet = new byte[400];
        for (var frame = 0; frame < 25; frame++)
        {
            player.Receive([1, 0, 0, 0, .. packet[..encoder.Encode(tone, FrameLength, packet, packet.Length)]]);
            // AddTo mixes into what the array holds, so without clearing, the rounds would add up.
            // The check below sees only the last round, whose peak is near the tone's 0.5, as the
            // codec is lossy.
            Array.Clear(output);
            player.AddTo(output);
        }

        Assert.InRange(output.Max(), 0.35f, 0.65f);
    }
}
