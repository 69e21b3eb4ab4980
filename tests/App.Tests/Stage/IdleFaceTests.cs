/*
 * Feeds IdleFace loudness for ten seconds and checks whether the jaw ends up open, which depends
 * on the swing and not on the level alone: 0.35 to 0.38 keeps it shut, 0.35 to 0.7 opens it.
 */
namespace Tesmira.Features;

public sealed class IdleFaceTests
{
    private const int ReportsPerSecond = 20;

    /// <summary>People pause for a moment between words. A fan runs on, a little louder and quieter.</summary>
    [Theory]
    [InlineData(0.1f, 0.6f, true)]
    [InlineData(0.35f, 0.38f, false)]
    [InlineData(0.35f, 0.7f, true)]
    [InlineData(0.05f, 0.15f, false)]
    public void The_mouth_opens_with_a_voice_but_not_with_a_fan(float quiet, float loud, bool opens)
    {
        using var view = new TestView();
        var face = new SceneObject("Face").Add<IdleFace>();

        for (var report = 0; report < 10 * ReportsPerSecond; report++)
        {
            // Three quiet reports of twenty make a pause of 0.15 s in each second.
            face.Speak(report % ReportsPerSecond < 3 ? quiet : loud);
            view.App.Seconds(1f / ReportsPerSecond);
        }

        Assert.Equal(opens, face.Motion.CurrentValue.Dictionary!["jawOpen"] > 0.04f);
    }
}
