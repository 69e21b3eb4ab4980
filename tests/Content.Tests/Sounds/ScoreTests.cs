/*
 * Tests how the text of a score is read: the pitch of note names, the line given for a mistake,
 * and the order, timing and volume of the notes that parts and chords lead to. Each case writes
 * its text to one file in a small project and reads it back through Score.Read, without a build.
 */
namespace Tesmira.Content;

public sealed class ScoreTests : IDisposable
{
    /// <summary>
    /// Hides System.IO.File within this class.
    /// </summary>
    private const string File = "tune.score";
    private readonly TestProject _project = new();

    public void Dispose() => _project.Dispose();

    [Theory]
    [InlineData("A4", 440)]
    [InlineData("F#4", 369.99f)]
    [InlineData("Bb3", 233.08f)]
    [InlineData("Cb4", 246.94f)]
    [InlineData("B#3", 261.63f)]
    public void A_note_has_the_tone_that_musicians_expect(string name, float frequency) =>
        Assert.Equal(frequency, Read($"step 0.1, loudness -20\nKeys 1\n{name}").Notes.Single().Frequency, .02f);

    [Theory]
    [InlineData("Keys 1\nC4 H4 C4", 3)]
    [InlineData("Keys 1\nF$4", 3)]
    [InlineData("Keys 1\nF#", 3)]
    [InlineData("Keys 1\nx", 3)]
    [InlineData("Kazoo 1\nC4", 2)]
    [InlineData("chords C | Xm\nKeys 1\nx", 2)]
    [InlineData("chords C | Am\nKeys 1\nx . x . x . x | x . x . x . x .", 4)]
    [InlineData("play A B\npart A\nKeys 1\nC4", 1)]
    public void A_mistake_in_a_score_is_reported_with_its_line(string music, int line)
    {
        var error = Assert.Throws<ContentException>(() => Read("step 0.1, loudness -20\n" + music));
        Assert.StartsWith($"{File}:{line}: ", error.Message);
    }

    [Fact]
    public void Parts_come_in_their_order_and_accompaniment_follows_the_chords()
    {
        var score = Read(
            """
            step 0.5, loudness -20, bar 2, swing 0.2, loops
            play A B A

            part A
            chords C | Am7/G
            Bass 0.5
            1 5! *

            part B
            chords F
            Guitar 0.2
            x .
            """
        );
        Assert.Equal(5, score.Length);
        // A lasts two bars of two steps. Its bass plays root and fifth, C and G, then G and E,
        // since the chord's slash puts G in the bass. B is one F chord, its notes from low to
        // high.
        Assert.Equal(["C3", "G3", "G2", "E3", "A3", "C4", "F4", "C3", "G3", "G2", "E3"], score.Notes.Select(note => NameOf(note.Frequency)));
        // Swing delays every second step by .2 of a step: .5 becomes .6.
        Assert.Equal([0, .6f, 1, 1.6f, 2, 2, 2, 3, 3.6f, 4, 4.6f], score.Notes.Select(note => MathF.Round(note.Start, 3)));
        Assert.Equal((.5f, .7f, 1f), (score.Notes[0].Volume, score.Notes[1].Volume, score.Notes[4].Length));
    }

    private static string NameOf(float frequency)
    {
        // Counts semitones from C0, so 440 Hz gives 57: 57 / 12 is octave 4, and the remainder 9
        // picks "A ". Black keys come out as sharps.
        var tone = (int)MathF.Round(12 * MathF.Log2(frequency / 440) + 57);
        return "C C#D D#E F F#G G#A A#B ".Substring(tone % 12 * 2, 2).Trim() + tone / 12;
    }

    private Score Read(string text)
    {
        _project.Write(File, text);
        return Score.Read(_project.Folder, File);
    }
}
