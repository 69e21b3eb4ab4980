/*
 * Turns the live particles into draw items and a bounding box in world space. Collect and Measure
 * both read the list that emitting fills and ages, and place particles through Space, so what is
 * drawn and what is measured follow the same motion and size. Neither changes a particle.
 */
using System.Runtime.InteropServices;

namespace Engine;

// Drawing: all quads as one mesh, or a mesh for each particle.
public sealed partial class ParticleSystem
{
    private readonly QuadMesh _quads = new();

    private protected override Material DefaultMaterial => AppHost.Current.Graphics.Materials.Particle(Effect.Sprite, Effect.Additive);

    /// <summary>
    /// Emit has already moved world-space particles into the world; the object's matrix would move
    /// them twice.
    /// </summary>
    private ParticleSpace Space => new(Effect, Effect.WorldSpace ? Matrix4x4.Identity : Owner.LocalToWorld);

    protected override void OnDestroy() => _quads.Mesh.DestroyNow();

    internal override void Collect(DrawList list, Camera camera, Vector3 center)
    {
        if (Count == 0)
            return;
        var space = Space;
        if (Effect.Mesh == null)
        {
            // Rewritten for each camera, in world coordinates, hence the identity matrix below.
            ParticleQuads.Write(_quads, CollectionsMarshal.AsSpan(_particles), Effect, space, camera);
            AddParts(list, new DrawItem(_quads.Mesh, Matrix4x4.Identity, center) { Overrides = Overrides, Order = Order });
            return;
        }
        foreach (ref readonly var particle in CollectionsMarshal.AsSpan(_particles))
        {
            var world = Matrix4x4.CreateScale(space.SizeOf(particle)) * Matrix4x4.CreateFromAxisAngle(particle.Axis, particle.Turn);
            // Set after scale and rotation, so neither affects the position.
            world.Translation = space.PositionOf(particle);
            AddParts(list, new DrawItem(Effect.Mesh, world, world.Translation) { Overrides = Overrides, Order = Order });
        }
    }

    private protected override Bounds Measure()
    {
        // Without particles, the box is a point at the object.
        var min = Owner.Position;
        var max = Owner.Position;
        var space = Space;
        // At size (1, 1, 1) the reach is 1.73 * 0.5 = 0.87, beyond the quad's half diagonal of
        // 0.71.
        var extent = Effect.Mesh == null ? 0.5f : Math.Max(Effect.Mesh.Bounds.Min.Length(), Effect.Mesh.Bounds.Max.Length());
        var stretch = Effect.Facing == ParticleFacing.Stretched ? Effect.Stretch / 2 : 0;
        foreach (ref readonly var particle in CollectionsMarshal.AsSpan(_particles))
        {
            var position = space.PositionOf(particle);
            var reach = new Vector3(space.SizeOf(particle).Length() * extent + (stretch > 0 ? space.VelocityOf(particle).Length() * stretch : 0));
            min = Vector3.Min(min, position - reach);
            max = Vector3.Max(max, position + reach);
        }
        return new Bounds(min, max);
    }
}
