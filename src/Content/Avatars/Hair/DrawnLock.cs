namespace Tesmira.Content;

/// <summary>A lock of hair on the shell, draped over the thickest clothes that anybody can wear.</summary>
internal sealed class DrawnLock
{
    private const int Steps = 40;

    private readonly Lock _lock;
    private readonly float _from;
    private readonly float _to;
    private readonly float _length;
    private readonly float[] _push = new float[Steps + 1];

    public DrawnLock(Lock hair)
    {
        _lock = hair;
        _from = hair.Root * MathF.PI / 180;
        _to = hair.Tip * MathF.PI / 180;
        _length = HairShell.LengthTo(_to, hair.TipHeight);
        Rows = PlaceRows();
        if (OnShell(1, 0, 0).Y < BodyShape.Chin - .01f)
            Drape();
    }

    /// <summary>Where its rows are, from 0 to 1: close together over the crown and in the tip, far apart where it hangs straight.</summary>
    public float[] Rows { get; }

    /// <summary>The point at a position along (0 to 1) and across (-1 to 1) the lock; the side is 1 on top and negative underneath.</summary>
    public Vector3 At(float along, float across, float side)
    {
        var p = OnShell(along, across, side);
        var position = along * Steps;
        var step = Math.Min((int)position, Steps - 1);
        return p with { Z = p.Z + Lerp(_push[step], _push[step + 1], position - step) * PushDirection };
    }

    private float PushDirection => _lock.InFront ? 1 : -1;

    private float[] PlaceRows()
    {
        var rows = new List<float> { 0 };
        var hanging = _lock.Wave > 0 ? .035f : .045f;
        for (var at = 0f; at < _length - .004f; )
        {
            var inTip = _length - at < _lock.Taper + .01f;
            at +=
                inTip ? _lock.Taper / (_lock.InFront ? 7.2f : 4.2f) // tips in front of the face are seen from close by
                : at < .185f ? .019f
                : hanging;
            rows.Add(MathF.Min(1, at / _length));
        }
        rows[^1] = 1;
        return [.. rows];
    }

    private Vector3 OnShell(float along, float across, float side)
    {
        var at = _length * along;
        var hook =
            _lock.Hook * MathF.Pow(along, 5) + _lock.Wave * SmoothStep(.15f, .6f, along) * MathF.Sin(along * _lock.Waves * MathF.Tau + _lock.Root);
        var angle = Lerp(_from, _to, MathF.Pow(along, _lock.Ease)) + hook * MathF.PI / 180;
        var leaf = 1 - MathF.Pow(Clamp01(1 - (_length - at) / _lock.Taper), 1.75f);
        var ring = HairShell.RingAt(at);
        var half = MathF.Min(_lock.Width * .5f * Lerp(.55f, 1, SmoothStep(0, .45f, along)) * leaf, ring * .75f);
        // layers and thickness begin away from the whorl, so that the crown stays smooth
        var growth = SmoothStep(.050f, .185f, at);
        var rise =
            .002f
            + _lock.Layer * .0030f * growth
            + _lock.Volume * growth * (1 - .45f * SmoothStep(.55f, 1, along))
            + _lock.Swell * MathF.Sin(MathF.PI * Clamp01((along - .25f) / .75f))
            + _lock.Lift * along * along * along;
        var thick = _lock.Thickness * Lerp(.04f, 1, SmoothStep(.045f, .17f, at)) * (1 - .5f * SmoothStep(.6f, 1, along)) * MathF.Sqrt(leaf);
        return HairShell.At(angle + across * half / ring, at, rise + side * thick * HairBuilder.Bulge(across), _lock.Flare);
    }

    /// <summary>Where a cross-section of the lock touches clothes, it moves away; then the others follow, so that the lock stays smooth.</summary>
    private void Drape()
    {
        var room = .002f + _lock.Layer * .002f;
        for (var step = 0; step <= Steps; step++)
        {
            var along = (float)step / Steps;
            if (OnShell(along, 0, 0).Y >= BodyShape.Chin + .01f)
                continue;
            for (var across = -.9f; across < 1; across += .45f)
            {
                var p = OnShell(along, across, -.35f);
                for (var round = 0; round < 14; round++)
                {
                    var distance = Hoodie.Envelope(p + new Vector3(0, 0, _push[step] * PushDirection));
                    if (distance >= room)
                        break;
                    _push[step] += (room - distance) * 1.1f + .0005f;
                }
            }
        }
        for (var round = 0; round < 60; round++)
        for (var step = 1; step <= Steps; step++)
        {
            var between = step < Steps ? (_push[step - 1] + _push[step + 1]) * .5f : 0;
            _push[step] = MathF.Max(_push[step], MathF.Max(_push[step - 1] * .988f, between));
        }
    }
}
