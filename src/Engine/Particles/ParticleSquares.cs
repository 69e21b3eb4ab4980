namespace Engine;

/// <summary>Writes particles as squares that face a camera.</summary>
internal static class ParticleSquares
{
    /// <param name="world">From the space of the particles into the world.</param>
    public static void Write(SquareMesh squares, List<Particle> particles, ParticleEffect effect, in Matrix4x4 world, Camera camera)
    {
        var (right, up) = (camera.Owner.Right, camera.Owner.Up);
        var scale = new Vector3(world.M11, world.M12, world.M13).Length();
        var gravity = GravityOf(effect, world);
        Span<Vector3> corners = stackalloc Vector3[4];
        squares.Begin(particles.Count);
        foreach (var particle in particles)
        {
            var part = particle.Age / particle.Life;
            var place = Vector3.Transform(particle.PlaceWith(gravity), world);
            var (sine, cosine) = MathF.SinCos(particle.Angle + particle.Spin * particle.Age);
            var half = particle.Size * effect.SizeOverLife.At(part) * scale / 2;
            var (x, y) = ((right * cosine + up * sine) * half, (up * cosine - right * sine) * half);
            (corners[0], corners[1], corners[2], corners[3]) = (place - x - y, place - x + y, place + x + y, place + x - y);
            var (from, to) = FrameAt(effect.Frames, part);
            var color = effect.ColorOverLife.At(part);
            squares.Add(corners, from, to, color, color);
        }
        squares.End();
    }

    /// <summary>Gravity as the particles' own space sees it.</summary>
    public static Vector3 GravityOf(ParticleEffect effect, in Matrix4x4 world)
    {
        if (effect.Gravity == 0)
            return Vector3.Zero;
        return Matrix4x4.Invert(world, out var inverse) ? Vector3.TransformNormal(-Vector3.UnitY * effect.Gravity, inverse) : Vector3.Zero;
    }

    /// <summary>The part of a flip-book that shows at this part of a life; its first picture stands at the upper left.</summary>
    private static (Vector2 From, Vector2 To) FrameAt(Vector2 frames, float part)
    {
        var (columns, rows) = (Math.Max(1, (int)frames.X), Math.Max(1, (int)frames.Y));
        var frame = Math.Min((int)(part * columns * rows), columns * rows - 1);
        var size = new Vector2(1f / columns, 1f / rows);
        var from = new Vector2(frame % columns, rows - 1 - frame / columns) * size;
        return (from, from + size);
    }
}
