namespace Engine;

/// <summary>Transforms the particles of an effect from the space in which they are kept to world space.</summary>
internal readonly struct ParticleSpace(ParticleEffect effect, Matrix4x4 world)
{
    private readonly float _scale = new Vector3(world.M11, world.M12, world.M13).Length();

    /// <summary>Gravity in the particles' own space.</summary>
    private readonly Vector3 _gravity =
        effect.Gravity != 0 && Matrix4x4.Invert(world, out var inverse) ? Vector3.TransformNormal(-Vector3.UnitY * effect.Gravity, inverse) : default;

    public Vector3 PositionOf(in Particle particle) => Vector3.Transform(particle.PositionWith(_gravity, effect.Drag), world);

    public Vector3 VelocityOf(in Particle particle) => Vector3.TransformNormal(particle.VelocityWith(_gravity, effect.Drag), world);

    public Vector3 SizeOf(in Particle particle) =>
        effect.Proportions * (particle.Size * effect.SizeOverLife.At(particle.Age / particle.Life) * _scale);
}
