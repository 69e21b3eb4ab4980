namespace Tesmira.Content;

public sealed class RecordingTests
{
    /// <summary>Two neighbouring samples further apart than this are heard as a click.</summary>
    private const float Click = .15f;

    public static TheoryData<string> Scores() => [.. Project.FilesIn(BundledFile.Folder).Where(file => file.EndsWith(".score"))];

    private static ProjectFolder Project => ProjectFolder.Find(AppContext.BaseDirectory)!;

    [Theory]
    [MemberData(nameof(Scores))]
    public void A_sound_is_soft_and_clicks_neither_within_nor_at_its_ends(string file)
    {
        var score = Score.Read(Project, file);
        var recording = new Recording(score);
        foreach (var side in (float[][])[recording.Left, recording.Right])
        {
            var (first, last) = score.Loops ? (side[^1], side[0]) : (0, 0);
            Assert.InRange(side.Max(MathF.Abs), .05f, .5f);
            Assert.InRange(side.Prepend(first).Zip(side.Append(last), (one, next) => MathF.Abs(one - next)).Max(), 0, Click);
        }
    }
}
