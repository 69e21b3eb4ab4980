namespace Tesmira.Content;

/// <summary>How hair swings. <c>./run --try loose</c> has a slider for each number and gives the line to paste here; so has <c>--try tied</c> for tails.</summary>
/// <param name="Stiffness">How strongly a lock is drawn back, for each metre that it is away from rest.</param>
/// <param name="Drag">The part of its speed that it loses in a sixtieth of a second.</param>
/// <param name="Reach">How far each of its bones turns, in degrees.</param>
internal sealed record HairSwing(float Stiffness, float Drag, float Reach)
{
    // A property, because saved code can change what a method returns in the running program, but not a field that is already set.
    public static HairSwing Loose => new(Stiffness: 500, Drag: 0.22f, Reach: 45);

    /// <summary>A gathered tail is less stiff than loose hair and swings further.</summary>
    public static HairSwing Tail => new(Stiffness: 320, Drag: 0.14f, Reach: 70);
}
