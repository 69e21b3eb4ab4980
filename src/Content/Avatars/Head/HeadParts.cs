/*
 * Turns a body, and for eyes and brows a style, into drafts of the back of the head, the eyes, the
 * brows and the mouth. Each method lays its meshes on a new Face made from the body's shape and
 * wraps them in one PartDraft. The three face parts also take their list of blend shapes from
 * FaceShapes.
 */
namespace Tesmira.Content;

/// <summary>The parts of a head without hair.</summary>
internal static class HeadParts
{
    public static IEnumerable<PartDraft> Rearhead(BodyPieces body, string item)
    {
        var part = new PartDraft(body, item, "Rearhead");
        var skull = new Face(body.Shape).Rearhead().Each(vertex => vertex with { Position = body.Shape.EnlargeHead(vertex.Position) });
        // One entry per vertex, wholly on the Head bone, so this has to follow the last change to
        // the vertex count.
        skull.Bones.AddRange(Enumerable.Repeat(new BoneMix(part.Skeleton["Head"], 0, 0, 0, Vector4.UnitX), skull.Vertices.Count));
        return [part.With(skull, body.Neck)];
    }

    public static IEnumerable<PartDraft> Eyes(BodyPieces body, string item, EyeStyle style)
    {
        // The caller's style stays as it is, since "with" changes a copy.
        if (!body.Shape.Bust)
            style = style with { Height = style.Height * .95f, Lashes = style.Lashes * .72f, Tilt = style.Tilt + 1 };
        var part = new PartDraft(body, item, "FaceEyes") { BlendShapes = FaceShapes.Eyes, IrisPicture = FacePictures.Iris(style.Pupil) };
        return [HeadLocators.AddTo(part.With(new EyeMaker(new Face(body.Shape), style).Make()), HeadLocators.OfEyes)];
    }

    public static IEnumerable<PartDraft> Brows(BodyPieces body, string item, BrowStyle style)
    {
        if (!body.Shape.Bust)
            style = style with { Thickness = style.Thickness * 1.2f };
        return [new PartDraft(body, item, "Eyebrows") { BlendShapes = FaceShapes.Brows }.With(BrowMaker.Make(new Face(body.Shape), style))];
    }

    public static IEnumerable<PartDraft> Mouth(BodyPieces body, string item) =>
        [new PartDraft(body, item, "FaceMouth") { BlendShapes = FaceShapes.Mouth }.With(new MouthMaker(new Face(body.Shape)).Make())];
}
