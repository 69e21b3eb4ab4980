/*
 * Turns a TrouserCut, a handful of measurements, into the drafts of a bottom garment. Each public
 * method hands a tailor and a cut to Make, which creates a Trousers so that Cloth and Draw can
 * read that cut. Cloth is a distance function, below zero inside the fabric. The meshed cloth, the
 * belt and FinishBottom all receive it, so a change there reaches all three.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>How wide and how long trousers are: where they end, ease around the leg, and flare at the ankle.</summary>
/// <param name="SeamInk">Fly and pockets.</param>
internal sealed record TrouserCut(float End, float Ease, float Flare, bool SideStripe = false, int SeamInk = 3);

/// <summary>Jeans, joggers, shorts and the trousers of a suit.</summary>
internal sealed class Trousers
{
    /// <summary>
    /// Heights rise from the feet, so a larger End is a higher hem: .072 gives long legs, .515
    /// short ones.
    /// </summary>
    private static readonly TrouserCut JeansCut = new(.072f, 0, 0);
    private static readonly TrouserCut JoggersCut = new(.076f, .008f, .003f, SideStripe: true);
    private static readonly TrouserCut ShortsCut = new(.440f, .006f, .018f, SideStripe: true);
    private static readonly TrouserCut PlainCut = new(.515f, .004f, .012f);
    private static readonly TrouserCut CulottesCut = new(.250f, .010f, .020f);
    private static readonly TrouserCut SuitCut = new(.072f, .003f, 0, SeamInk: 4);

    private readonly Tailor _tailor;
    private readonly TrouserCut _cut;
    private readonly Profile _leg;

    private Trousers(Tailor tailor, TrouserCut cut)
    {
        _tailor = tailor;
        _cut = cut;
        // Pairs of height and radius. Ease counts fully from .20 to .42 and fades to nothing at
        // .84, so all cuts meet the hips at the same width. For joggers, the radius at .20 is .052
        // + .008 + .8 * .003 = .0624.
        _leg = new(
            (cut.End - .02f, .051f + cut.Flare),
            (.12f, .0505f + cut.Flare),
            (.20f, .052f + cut.Ease + cut.Flare * .8f),
            (.32f, .055f + cut.Ease),
            (.42f, .058f + cut.Ease),
            (.55f, .068f + cut.Ease * .8f),
            (.70f, .080f + cut.Ease * .4f),
            (.76f, .077f + cut.Ease * .2f),
            (.84f, .060f)
        );
    }

    public static IEnumerable<PartDraft> Jeans(BodyPieces body, string item) => Make(new(body, item), JeansCut, .13f);

    public static IEnumerable<PartDraft> Joggers(BodyPieces body, string item) => Make(new(body, item), JoggersCut, .13f);

    public static IEnumerable<PartDraft> Shorts(BodyPieces body, string item) => Make(new(body, item), ShortsCut, .17f);

    public static IEnumerable<PartDraft> Culottes(BodyPieces body, string item) => Make(new(body, item), CulottesCut, .13f);

    /// <summary>What is worn when nothing is chosen.</summary>
    public static IEnumerable<PartDraft> Plain(BodyPieces body, string item) => Make(new(body, item), PlainCut, .12f);

    public static IEnumerable<PartDraft> OfSuit(Tailor tailor) => Make(tailor, SuitCut, .13f);

    private static IEnumerable<PartDraft> Make(Tailor tailor, TrouserCut cut, float sockTop)
    {
        var trousers = new Trousers(tailor, cut);
        // A whole number of cells to each side: a line of the grid has to lie in the narrow gap between the legs, or they would grow together.
        const float cell = .0064f;
        // Sixty cells span -.192 to .192, which puts a grid line at x = 0, inside the gap from
        // -.0015 to .0015 that Cloth leaves. With 30.5 cells to each side, no line would fall
        // there.
        const float side = 30 * cell;
        // The solid is longer than the garment: it closes at .925 and at End - .02, beyond the
        // cuts at .905 and End, so its closed ends do not become part of the trousers.
        var cloth = Tailor
            .MakeCloth(trousers.Cloth, new(-side, cut.End - .03f, -.15f), new(side, .95f, .14f), cell, .0007f)
            .Keep(p => p.Y - .905f)
            .Hem(p => cut.End - p.Y)
            .Each(RoundNormals)
            .Printed(new Print.OnBody(trousers.Draw, Creases.Trousers));
        var belt = Tailor.Waistband(trousers.Cloth, .910f, .024f, .0022f);
        // Socks reach at most .06 above the hem. For jeans that limit is .072 + .06 = .132, so the
        // given .13 stands.
        return tailor.FinishBottom([cloth, belt], Legwear.Make(tailor.Body, 5, MathF.Min(sockTop, cut.End + .06f), cut.End + .03f), trousers.Cloth);
    }

    /// <summary>Lets hips and legs take light like simple round forms: the shapes of folds and seat would be dirty patches of shadow.</summary>
    private static Vertex RoundNormals(Vertex vertex)
    {
        var p = vertex.Position;
        // 0 on the legs and 1 on the hips; in between, the centre of the round form glides from
        // the leg's axis to the middle of the body.
        var hips = SmoothStep(.60f, .72f, p.Y);
        var legAxis = new Vector3(MathF.CopySign(BodyShape.LegSide[p.Y], p.X), p.Y, BodyShape.LegMiddle[p.Y]);
        var round = Vector3.Normalize(p - Vector3.Lerp(legAxis, new(0, p.Y - .02f, -.01f), hips));
        // Not on the inner side of a hem.
        var share = .8f * SmoothStep(.90f, .84f, p.Y) * SmoothStep(0, .4f, Vector3.Dot(vertex.Normal, round));
        return vertex with { Normal = Vector3.Normalize(Vector3.Lerp(vertex.Normal, round, share)) };
    }

    private float Cloth(Vector3 point)
    {
        // Both legs share one formula, because points on the right are mirrored to positive X
        // first.
        var p = OnLeftSide(point);
        var leg = Solids.ColumnY(p, _cut.End - .02f, .83f, _leg, _leg, BodyShape.LegSide, BodyShape.LegMiddle);
        var hips = SmoothIntersection(SmoothIntersection(_tailor.Shape.Trunk(p) - .008f, p.Y - .925f, .004f), .68f - p.Y, .01f);
        // The second term keeps the cloth at least .006 outside the body's leg wherever the column
        // would be tighter, but only above the hem.
        var cloth = MathF.Min(SmoothUnion(leg, hips, .030f), MathF.Max(BodyShape.Leg(point) - .006f, _cut.End - p.Y));
        // Folds gather around height .42 and again .05 above the hem, and the Gaussians fade them
        // out elsewhere.
        cloth +=
            Tailor.Fold(p.Y - p.X * .4f + p.Z * .3f, p.Z, 95, .0022f, Gaussian(p.Y - .42f, .045f))
            + Tailor.Fold(p.Y + p.X * .3f, p.Z, 120, .0028f, .6f * Gaussian(p.Y - _cut.End - .050f, .030f));
        return SmoothIntersection(cloth, p.Y < .63f ? .0015f - p.X : -1, .004f); // the legs never touch
    }

    private void Draw(SKCanvas canvas, bool back)
    {
        foreach (var side in (int[])[-1, 1])
        {
            if (_cut.SideStripe)
            {
                // The outer edge at .2 lies beyond the cloth's grid, which ends at .192, so the
                // stripe reaches right around the side.
                using var stripe = Outlines.Polygon(
                    new(side * .118f, .9f),
                    new(side * .108f, .42f),
                    new(side * .087f, 0),
                    new(side * .2f, 0),
                    new(side * .2f, .9f)
                );
                canvas.DrawPath(stripe, Ink.Fill(2));
            }
            if (!back)
            {
                canvas.DrawLine(side * .052f, .868f, side * .112f, .800f, Ink.Line(_cut.SeamInk, .0018f));
                continue;
            }
            using var pocket = Outlines.Polygon(
                new(side * .030f, .800f),
                new(side * .086f, .800f),
                new(side * .084f, .745f),
                new(side * .058f, .730f),
                new(side * .032f, .745f)
            );
            canvas.DrawPath(pocket, Ink.Line(_cut.SeamInk, .0016f));
        }
        if (!back)
            canvas.DrawLine(0, .89f, 0, .76f, Ink.Line(_cut.SeamInk, .0016f));
    }
}
