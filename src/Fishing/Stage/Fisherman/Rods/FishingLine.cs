namespace Tesmira.Fishing;

/// <summary>The curve of a chain that hangs between two objects.</summary>
public class Catenary : Component
{
    /// <summary>The larger, the less the chain sags.</summary>
    [Authored]
    public float WireCatenary { get; set; } = 10;

    /// <summary>Metres from one point to the next.</summary>
    [Authored]
    public float WireResolution { get; set; } = 0.1f;

    [Authored]
    public SceneObject? P1 { get; set; }

    [Authored]
    public SceneObject? P2 { get; set; }

    protected LineRenderer Line => field != null ? field : field = Owner.Require<LineRenderer>();

    public static float CalculateCatenary(float a, float x) => a * MathF.Cosh(x / a);

    public void Regenerate()
    {
        if (P1 == null || P2 == null || !Line.Enabled)
            return;
        var from = P1.Position;
        var to = P2.Position;
        var points = Line.Points;
        var length = Vector3.Distance(from, to);
        var ends = CalculateCatenary(WireCatenary, length / 2);
        points.Clear();
        points.Add(from);
        for (var i = 1; i < (int)(length / WireResolution + 1) - 1; i++)
        {
            var along = i * WireResolution;
            points.Add(Vector3.Lerp(from, to, along / length) - Vector3.UnitY * (ends - CalculateCatenary(WireCatenary, along - length / 2)));
        }
        points.Add(to);
    }

    protected override void OnStart() => Regenerate();
}

/// <summary>The line from a float to the tip of its rod: bold and red for the user, faint and blue for the others.</summary>
public sealed class FishingLine : Catenary
{
    public void Initialize(SceneObject floatPlayer, SceneObject rodTip)
    {
        P1 = floatPlayer;
        P2 = rodTip;
        Line.WorldSpace = true;
        SetVisible(false);
    }

    public void SetVisible(bool visible) => Line.Enabled = visible;

    public void SetFishingLineColor(bool isOwner) =>
        Line.Color = isOwner ? new((0, Color.White), (1, new Color(1, 0, 0, 1))) : new((0, new Color(1, 1, 1, 0.25f)), (1, new Color(0, 0, 1, 0.5f)));
}
