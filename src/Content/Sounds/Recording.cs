using System.Buffers.Binary;
using System.Text;

namespace Tesmira.Content;

/// <summary>A score, played in a small room and written as a WAV file with two channels.</summary>
internal sealed class Recording
{
    public const int SampleRate = 24000;

    /// <summary>What still sounds after the last step, in seconds; in a loop it sounds at the beginning.</summary>
    private const float Tail = 2;
    private const float FadeOut = .1f;

    /// <summary>What is quieter than this part of the loudest moment counts as silence.</summary>
    private const float Silence = .002f;

    /// <summary>However loud a sound is to be, no sample exceeds this.</summary>
    private const float MaxPeak = .7f;

    /// <summary>How far two players are out of tune, and the second one late.</summary>
    private const float Detuning = 1.0012f;
    private const float Lateness = .009f;

    private readonly Score _score;

    /// <summary>The samples of each note, reused when it comes again, as most of an accompaniment does.</summary>
    private readonly Dictionary<(Instrument, float Frequency, int Length), float[]> _played = [];

    public Recording(Score score)
    {
        _score = score;
        var length = (int)((score.Length + (score.Loops ? 0 : Tail)) * SampleRate);
        Left = new float[length];
        Right = new float[length];
        foreach (var (index, note) in score.Notes.Index())
            Play(score.Loops ? Humanise(note, index) : note);
        Reverb.AddTo(Left, Right, score.Loops);
        if (!score.Loops)
            TrimEnd();
        Normalise();
    }

    public float[] Left { get; private set; }
    public float[] Right { get; private set; }

    public byte[] Write()
    {
        var file = new byte[44 + Left.Length * 4];
        Encoding.ASCII.GetBytes("RIFF----WAVEfmt ----------------------data").CopyTo(file, 0);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), file.Length - 8);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), 1); // plain samples
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), 2); // channels
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), SampleRate);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(28), SampleRate * 4); // bytes a second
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

    /// <summary>No two strokes of a player are alike, neither in strength nor in time.</summary>
    private static Note Humanise(Note note, int index) =>
        note with
        {
            Volume = note.Volume * (1 + .09f * MathF.Sin(index * 2.4f)),
            Start = note.Start + .004f * (1 + MathF.Sin(index * 1.7f)),
        };

    private void Play(Note note)
    {
        var pan = note.Instrument.Pan;
        var width = note.Instrument.Width;
        if (width == 0)
        {
            Play(note, pan);
            return;
        }
        var half = note with { Volume = note.Volume * .7f };
        Play(half with { Frequency = note.Frequency / Detuning }, pan - width);
        Play(half with { Frequency = note.Frequency * Detuning, Start = note.Start + Lateness }, pan + width);
    }

    private void Play(Note note, float pan)
    {
        var start = (int)(note.Start * SampleRate);
        // The squares add up to 1, so an instrument is equally loud wherever it stands.
        var left = MathF.Sqrt((1 - pan) / 2);
        var right = MathF.Sqrt((1 + pan) / 2);
        left *= note.Volume;
        right *= note.Volume;
        foreach (var pressure in Synthesise(note))
        {
            if (start >= Left.Length)
            {
                if (!_score.Loops)
                    break;
                start -= Left.Length;
            }
            Left[start] += pressure * left;
            Right[start] += pressure * right;
            start++;
        }
    }

    private float[] Synthesise(Note note)
    {
        var instrument = note.Instrument;
        var key = (instrument, note.Frequency, (int)MathF.Round(note.Length * SampleRate / 100));
        if (_played.TryGetValue(key, out var sound))
            return sound;
        sound = new float[(int)((note.Length + instrument.Release) * SampleRate)];
        for (var i = 0; i < sound.Length; i++)
        {
            var time = (float)i / SampleRate;
            var strength = Ease(time / instrument.Attack) * Ease((note.Length + instrument.Release - time) / instrument.Release);
            sound[i] = (float)instrument.Waveform(note.Frequency, time) * strength;
        }
        _played[key] = sound;
        return sound;
    }

    /// <summary>Cuts the silence after the last tone off, so that nobody waits for it, and fades what is left of the echo.</summary>
    private void TrimEnd()
    {
        var quiet = Silence * Loudest();
        var end = Left.Length;
        while (MathF.Abs(Left[end - 1]) < quiet && MathF.Abs(Right[end - 1]) < quiet)
            end--;
        Left = Left[..end];
        Right = Right[..end];
        var length = (int)(FadeOut * SampleRate);
        for (var i = 0; i < length; i++)
        {
            var strength = Ease((float)i / length);
            Left[^(i + 1)] *= strength;
            Right[^(i + 1)] *= strength;
        }
    }

    private float Loudest() => Math.Max(Left.Max(MathF.Abs), Right.Max(MathF.Abs));

    /// <summary>Makes it as loud as the score wants it.</summary>
    private void Normalise()
    {
        var gain = MathF.Min(MathF.Pow(10, (_score.Loudness - Loudness.Measure(Left, Right)) / 20), MaxPeak / Loudest());
        foreach (var side in (ReadOnlySpan<float[]>)[Left, Right])
            for (var i = 0; i < side.Length; i++)
                side[i] *= gain;
    }

    /// <summary>From 0 to 1, smooth at both ends.</summary>
    private static float Ease(float amount) => .5f - .5f * MathF.Cos(Math.Clamp(amount, 0, 1) * MathF.PI);
}
