using System.Buffers.Binary;
using System.Text;

namespace Tesmira.Content;

/// <summary>A score, played in a small room and written as a WAV file with two channels.</summary>
internal sealed class Recording
{
    public const int Rate = 24000;

    /// <summary>What still sounds after the last step, in seconds; a loop hears it at its beginning.</summary>
    private const float Tail = 1.2f;
    private const float FadeOut = .15f;

    private readonly Score _score;

    public Recording(Score score)
    {
        _score = score;
        var length = (int)((score.Length + (score.Loops ? 0 : Tail)) * Rate);
        Left = new float[length];
        Right = new float[length];
        foreach (var note in score.Notes)
            Play(note);
        Room.Fill(Left, Right, score.Loops);
        if (!score.Loops)
            Fade();
        Level();
    }

    public float[] Left { get; }
    public float[] Right { get; }

    public byte[] Write()
    {
        var file = new byte[44 + Left.Length * 4];
        Encoding.ASCII.GetBytes("RIFF----WAVEfmt ----------------------data").CopyTo(file, 0);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), file.Length - 8);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), 1); // plain samples
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), 2); // channels
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), Rate);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(28), Rate * 4); // bytes a second
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(32), 4); // bytes for both channels
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(34), 16); // bits of a sample
        Encoding.ASCII.GetBytes("data").CopyTo(file, 36);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(40), Left.Length * 4);
        for (var i = 0; i < Left.Length; i++)
        {
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(44 + i * 4), (short)MathF.Round(Left[i] * short.MaxValue));
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(46 + i * 4), (short)MathF.Round(Right[i] * short.MaxValue));
        }
        return file;
    }

    private void Play(Note note)
    {
        var instrument = note.Instrument;
        var start = (int)(note.Start * Rate);
        var length = (int)((note.Length + instrument.Release) * Rate);
        // The squares add up to 1, so an instrument is equally loud wherever it stands.
        var left = MathF.Sqrt((1 - instrument.Side) / 2);
        var right = MathF.Sqrt((1 + instrument.Side) / 2);
        for (var i = 0; i < length; i++)
        {
            var place = start + i;
            if (place >= Left.Length && !_score.Loops)
                break;
            var time = (float)i / Rate;
            var strength = Ease(time / instrument.Attack) * Ease((note.Length + instrument.Release - time) / instrument.Release);
            var pressure = (float)instrument.Pressure(note.Frequency, time) * strength * note.Volume;
            Left[place % Left.Length] += pressure * left;
            Right[place % Left.Length] += pressure * right;
        }
    }

    private void Fade()
    {
        var length = (int)(FadeOut * Rate);
        for (var i = 0; i < length; i++)
        {
            var strength = Ease((float)i / length);
            Left[^(i + 1)] *= strength;
            Right[^(i + 1)] *= strength;
        }
    }

    /// <summary>Makes the loudest moment as loud as the score wants it.</summary>
    private void Level()
    {
        var gain = _score.Volume / Left.Concat(Right).Max(MathF.Abs);
        foreach (var side in (ReadOnlySpan<float[]>)[Left, Right])
            for (var i = 0; i < side.Length; i++)
                side[i] *= gain;
    }

    /// <summary>From 0 to 1 without a corner.</summary>
    private static float Ease(float amount) => .5f - .5f * MathF.Cos(Math.Clamp(amount, 0, 1) * MathF.PI);
}
