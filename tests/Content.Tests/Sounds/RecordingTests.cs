/*
 * Renders scores to samples and checks the result by numbers: peak, loudness, jumps between
 * neighbouring samples, and how a note begins and ends. One test runs over every score among the
 * bundled files, so a new score is covered without a change here; the other renders a single note
 * of its own.
 */
namespace Tesmira.Content;

public sealed class RecordingTests
{
    /// <summary>Two neighbouring samples further apart than this part of the loudest are no tone, but a click.</summary>
    private const float Click = .75f;

    public static TheoryData<string> Scores() => [.. Project.FilesIn(BundledFile.Folder).Where(file => file.EndsWith(".score"))];

    private static ProjectFolder Project => ProjectFolder.Find(AppContext.BaseDirectory)!;

    [Theory]
    [MemberData(nameof(Scores))]
    public void A_sound_has_the_loudness_of_its_score_and_never_clicks(string file)
    {
        var score = Score.Read(Project, file);
        var recording = new Recording(score);
        var loudest = recording.Left.Concat(recording.Right).Max(MathF.Abs);
        Assert.InRange(loudest, .05f, .701f);
        // At a peak of about .7, the most that is allowed, the loudness is not compared; a quieter
        // recording must match its score to within .1.
        if (loudest < .699f)
            Assert.Equal(score.Loudness, Loudness.Measure(recording.Left, recording.Right), .1f);
        foreach (var side in (float[][])[recording.Left, recording.Right])
        {
            // In a loop the last sample is followed by the first, otherwise silence surrounds the
            // sound.
            var (first, last) = score.Loops ? (side[^1], side[0]) : (0, 0);
            // Pairs each sample with the next, including the steps into the first and out of the
            // last. With a peak of .4, a jump of more than .3 fails.
            Assert.InRange(side.Prepend(first).Zip(side.Append(last), (one, next) => MathF.Abs(one - next)).Max(), 0, Click * loudest);
            Assert.InRange(MathF.Abs(side[0] - first), 0, .1f);
            Assert.InRange(MathF.Abs(side[^1] - last), 0, .1f);
        }
    }

    [Fact]
    public void A_pad_swells_and_fades_away()
    {
        var note = new Note(Instrument.Find("Pad")!, Frequency: 220, Start: 0, Length: 3, Volume: 1);
        var sound = new Recording(new Score(Loudness: -20, Loops: false, Length: 3, [note])).Left;
        // The note sounds on for its release after its length, so its end lies beyond the 3
        // seconds of the score.
        var end = (int)((note.Length + note.Instrument.Release) * Recording.SampleRate);
        var loudest = sound.Max(MathF.Abs);
        Assert.InRange(sound[..1000].Max(MathF.Abs), 0, .02f * loudest);
        Assert.InRange(sound[(end - 1000)..end].Max(MathF.Abs), 0, .1f * loudest);
    }
}
