/*
 * Renders a score to sound; the ".wav" ending also gives the result a bundle of its own.
 */
namespace Tesmira.Content;

/// <summary>"X.score" is played and becomes "X.wav".</summary>
internal sealed class ScoreFile(string source) : BundledFile(source)
{
    public override void Make(ProjectFolder project, ContentOutput output) =>
        Put(output, Path.ChangeExtension(AssetPath, ".wav"), new Recording(Score.Read(project, Name)).Write());
}
