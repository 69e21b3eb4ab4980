namespace Engine;

/// <summary>Writes particles as quads for one camera.</summary>
internal static class ParticleQuads
{
    /// <summary>A particle begins to fade at so many times its size from the camera, at the latest at the distance, and is gone at half of that.</summary>
    private const float FadingSizes = 8;
    private const float MaxFadingDistance = 1;

    public static void Write(QuadMesh quads, ReadOnlySpan<Particle> particles, ParticleEffect effect, in ParticleSpace space, Camera camera)
    {
        var (right, up) = effect.Facing == ParticleFacing.Flat ? (Vector3.UnitX, Vector3.UnitZ) : (camera.Owner.Right, camera.Owner.Up);
        Span<Vector3> corners = stackalloc Vector3[4];
        quads.Begin(particles.Length);
        foreach (ref readonly var particle in particles)
        {
            var center = space.PositionOf(particle);
            var half = space.SizeOf(particle) / 2;
            var (x, y) = effect.Facing switch
            {
                ParticleFacing.Stretched => Stretched(space.VelocityOf(particle) * effect.Stretch, half, right, up),
                ParticleFacing.Tumbling => Tumbled(particle, half),
                _ => Turned(particle.Turn, half, right, up),
            };
            corners[0] = center - x - y;
            corners[1] = center - x + y;
            corners[2] = center + x + y;
            corners[3] = center + x - y;
            var part = particle.Age / particle.Life;
            var (from, to) = FrameAt(effect.Frames, part);
            var color = effect.ColorOverLife.At(part).Times(particle.Color);
            color = color with { A = color.A * ShareNear(camera, center, half) };
            quads.Add(corners, from, to, color, color);
        }
        quads.End();
    }

    /// <summary>Right before the camera, a petal would be a disc over everything.</summary>
    private static float ShareNear(Camera camera, Vector3 center, Vector3 half)
    {
        if (camera.OrthographicSize != null)
            return 1;
        var fading = MathF.Min(2 * FadingSizes * MathF.Max(half.X, half.Y), MaxFadingDistance);
        return Math.Clamp(2 * Vector3.Distance(camera.Owner.Position, center) / fading - 1, 0, 1);
    }

    private static (Vector3 X, Vector3 Y) Turned(float angle, Vector3 half, Vector3 right, Vector3 up)
    {
        var (sine, cosine) = MathF.SinCos(angle);
        return ((right * cosine + up * sine) * half.X, (up * cosine - right * sine) * half.Y);
    }

    private static (Vector3 X, Vector3 Y) Tumbled(in Particle particle, Vector3 half)
    {
        var rotation = Quaternion.CreateFromAxisAngle(particle.Axis, particle.Turn);
        return (Vector3.Transform(Vector3.UnitX * half.X, rotation), Vector3.Transform(Vector3.UnitY * half.Y, rotation));
    }

    /// <summary>Only movement across the view stretches the quad.</summary>
    private static (Vector3 X, Vector3 Y) Stretched(Vector3 movement, Vector3 half, Vector3 right, Vector3 up)
    {
        var acrossView = new Vector2(Vector3.Dot(movement, right), Vector3.Dot(movement, up));
        var length = acrossView.Length();
        var along = length > 1e-6f ? acrossView / length : Vector2.UnitY;
        return ((right * along.Y - up * along.X) * half.X, (right * along.X + up * along.Y) * (half.Y + length / 2));
    }

    /// <summary>The texture coordinates of the flip-book's frame at this fraction of a life. The first frame is at the upper left.</summary>
    private static (Vector2 From, Vector2 To) FrameAt(Vector2 frames, float part)
    {
        var columns = Math.Max(1, (int)frames.X);
        var rows = Math.Max(1, (int)frames.Y);
        var frame = Math.Min((int)(part * columns * rows), columns * rows - 1);
        var size = new Vector2(1f / columns, 1f / rows);
        var from = new Vector2(frame % columns, rows - 1 - frame / columns) * size;
        return (from, from + size);
    }
}
