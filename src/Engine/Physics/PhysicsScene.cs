using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Engine;

/// <summary>Keeps the solver's world in step with the scene: adds, changes and removes shapes, and copies the poses of bodies both ways.</summary>
internal sealed class PhysicsScene : IDisposable
{
    private readonly Scene _scene;
    private readonly Solver _solver;
    private readonly SolverCast _cast;
    private readonly List<SolidShape> _changedShapes = [];
    private readonly List<RigidBody> _changedBodies = [];
    private readonly List<SolidShape> _parts = [];

    public PhysicsScene(Scene scene)
    {
        _scene = scene;
        _solver = new Solver();
        _cast = new SolverCast(_solver);
    }

    public void MarkDirty(Collider collider)
    {
        var solid = collider.Solid ??= _solver.Add(collider);
        if (!_changedShapes.Contains(solid))
            _changedShapes.Add(solid);
    }

    public void MarkDirty(RigidBody body)
    {
        if (!_changedBodies.Contains(body))
            _changedBodies.Add(body);
    }

    public void Remove(Collider collider)
    {
        if (collider.Solid is not { } solid)
            return;
        solid.Gone = true;
        collider.Solid = null;
        _changedShapes.Remove(solid);
        Detach(solid);
    }

    public void Add(RigidBody body)
    {
        body.AttachSolverBody(_solver.AddBody(MotionType.Dynamic));
        MarkDirty(body);
        foreach (var collider in body.Owner.GetAllBelow<Collider>())
            if (collider.Running)
                MarkDirty(collider);
    }

    /// <summary>Its colliders remain. They join the next body above, or stand alone.</summary>
    public void Remove(RigidBody body)
    {
        _changedBodies.Remove(body);
        foreach (var collider in body.Owner.GetAllBelow<Collider>(inactiveToo: true))
        {
            if (collider.Solid is not { } solid || !ReferenceEquals(solid.Owner, body))
                continue;
            Detach(solid);
            MarkDirty(collider);
        }

        _solver.Remove(body.DetachSolverBody());
    }

    /// <summary>Call this when a rule for collisions has changed: the solver would keep the contacts of bodies that are already touching.</summary>
    public void ClearContacts()
    {
        foreach (var body in _scene.Running<RigidBody>())
            body.Solid!.ClearContactCache();
    }

    public List<(SolidShape Solid, RayHit Hit)> Cast(Ray ray, float distance, uint layers, float radius, bool triggers)
    {
        PrepareQuery();
        return _cast.All(ray, distance, layers, radius, triggers);
    }

    public List<SolidShape> Overlap(Vector3 center, float radius, uint layers, bool triggers)
    {
        PrepareQuery();
        return _solver.Overlap(center, radius, layers, triggers);
    }

    public void Step(Vector3 gravity, float seconds)
    {
        var bodies = _scene.Running<RigidBody>();
        // Without bodies nothing is reported: colliders that stand still have no contacts with each other.
        if (bodies.Count == 0)
            return;
        DetectMoves();
        ApplyChanges();
        foreach (var body in bodies)
            body.BeforeStep(gravity, seconds);
        var contacts = _solver.Step(seconds);
        foreach (var body in bodies)
            body.AfterStep();
        foreach (var (phase, contact) in contacts)
        {
            // The normal pushes the second away from the first, which gets the opposite.
            Report(phase, contact.First, contact.Second, contact.Point, -contact.Normal);
            Report(phase, contact.Second, contact.First, contact.Point, contact.Normal);
        }
    }

    public void Dispose() => _solver.Dispose();

    private static void Report(ContactPhase phase, SolidShape own, SolidShape other, Vector3 point, Vector3 normal)
    {
        if (own.Gone || other.Gone)
            return;
        var contact = new Contact(phase, own.Collider, other.Collider, point, normal);
        own.Collider.Owner.Tell(contact);
        if (own.Owner != null && own.Owner.Owner != own.Collider.Owner)
            own.Owner.Owner.Tell(contact);
    }

    /// <summary>Brings the solver up to date. Without bodies, no step has noticed moved colliders.</summary>
    private void PrepareQuery()
    {
        if (_scene.Running<RigidBody>().Count == 0)
            DetectMoves();
        ApplyChanges();
    }

    /// <summary>Notices colliders that code or a parent has moved, scaled or put on another layer.</summary>
    private void DetectMoves()
    {
        var rulesChanged = false;
        foreach (var collider in _scene.Running<Collider>())
        {
            var solid = collider.Solid!;
            var owner = collider.Owner;
            if (solid.Rules != (owner.Layer, collider.ExcludedLayers))
            {
                solid.Rules = (owner.Layer, collider.ExcludedLayers);
                rulesChanged = true;
            }
            if (solid.TransformVersion == owner.TransformVersion || solid.Body is null)
                continue;
            // The scale is computed from a matrix, so it changes a little while an object only turns: the more, the larger it is.
            if (
                !ReferenceEquals(collider.Body, solid.Owner)
                || Vector3.DistanceSquared(owner.Scale, solid.Scale) > 1e-8f * solid.Scale.LengthSquared()
            )
                MarkDirty(collider);
            else if (solid.Owner == null)
            {
                // Each setter finds the neighbours of every triangle again, and a floor that turns has many.
                var position = owner.Position.ToSolver();
                if (solid.Body.Position != position)
                    solid.Body.Position = position;
                if (!collider.IsSameAfterTurn(solid.Body.Orientation.ToEngine(), owner.Rotation))
                    solid.Body.Orientation = owner.Rotation.ToSolver();
            }
            else if (owner != solid.Owner.Owner)
                Move(solid, PoseOn(solid.Owner, owner));
            solid.TransformVersion = owner.TransformVersion;
        }

        if (rulesChanged)
            ClearContacts();
    }

    /// <summary>Makes new shapes for all that has changed.</summary>
    private void ApplyChanges()
    {
        // Colliders come first, because they add to the bodies that are assembled below.
        foreach (var solid in _changedShapes)
        {
            var body = solid.Collider.Body;
            if (solid.Owner != null && solid.Owner != body)
                MarkDirty(solid.Owner);
            if (body is null)
                AddStandalone(solid);
            else
                MarkDirty(body);
        }

        _changedShapes.Clear();
        foreach (var body in _changedBodies)
            RebuildBody(body);
        _changedBodies.Clear();
    }

    private void AddStandalone(SolidShape solid)
    {
        if (solid.Owner != null)
            Detach(solid);
        var owner = solid.Collider.Owner;
        var body = solid.Body ?? _solver.AddBody(MotionType.Static);
        body.Position = owner.Position.ToSolver();
        body.Orientation = owner.Rotation.ToSolver();
        solid.Scale = owner.Scale;
        solid.TransformVersion = owner.TransformVersion;
        _solver.SetShapes(solid, body, solid.Collider.MakeShapes(new ShapePose(Vector3.Zero, Quaternion.Identity), owner.Scale, falls: false));
    }

    /// <summary>Removes a shape from its body. The body of a standalone shape is removed as well.</summary>
    private void Detach(SolidShape solid)
    {
        var body = solid.Body;
        _solver.RemoveShapes(solid);
        if (solid.Owner == null && body is not null)
            _solver.Remove(body);
        solid.Owner = null;
    }

    /// <summary>Puts all colliders of a body around its centre of mass and weighs it. Triggers come last, since they weigh nothing.</summary>
    private void RebuildBody(RigidBody body)
    {
        _parts.Clear();
        foreach (var collider in body.Owner.GetAllBelow<Collider>())
        {
            if (!collider.Running || !ReferenceEquals(collider.Body, body))
                continue;
            var solid = collider.Solid!;
            if (!ReferenceEquals(solid.Owner, body))
                Detach(solid);
            else
                _solver.RemoveShapes(solid);
            solid.Owner = body;
            _parts.Add(solid);
        }

        // The solver takes a body's position for its centre of mass. If that were at the foot of a tall box, the box would right itself like a
        // roly-poly toy.
        UpdateCenterOfMass(body);
        var solidBody = body.Solid!;
        solidBody.Position = body.CenterInWorld().ToSolver();
        solidBody.Orientation = body.Owner.Rotation.ToSolver();
        foreach (var part in _parts)
            if (!part.Collider.Trigger)
                AddToBody(body, part);
        UpdateMass(body, solidBody);
        foreach (var part in _parts)
            if (part.Collider.Trigger)
                AddToBody(body, part);
        _parts.Clear();
    }

    private void UpdateCenterOfMass(RigidBody body)
    {
        body.CenterOfMass = Vector3.Zero;
        body.Thickness = float.MaxValue;
        var sum = Vector3.Zero;
        var weight = 0f;
        foreach (var part in _parts)
        {
            if (part.Collider.Trigger)
                continue;
            var (middle, half) = part.Collider.BoundsIn(PoseOn(body, part.Collider.Owner));
            var volume = half.X * half.Y * half.Z;
            sum += middle * volume;
            weight += volume;
            body.Thickness = MathF.Min(body.Thickness, MathF.Min(half.X, MathF.Min(half.Y, half.Z)));
        }

        if (weight > 0)
            body.CenterOfMass = sum / weight;
    }

    private static void UpdateMass(RigidBody body, SolverBody solid)
    {
        if (body.Kinematic)
            return;
        if (solid.Shapes.Count > 0)
            solid.SetMassInertia(body.Mass);
        else
            solid.SetMassInertia(Jitter2.LinearMath.JSymmetricMatrix.Identity, body.Mass);
    }

    private void AddToBody(RigidBody body, SolidShape solid)
    {
        var owner = solid.Collider.Owner;
        solid.Pose = PoseOn(body, owner);
        solid.Scale = owner.Scale;
        solid.TransformVersion = owner.TransformVersion;
        _solver.SetShapes(solid, body.Solid!, solid.Collider.MakeShapes(solid.Pose, solid.Scale, falls: !body.Kinematic));
    }

    /// <summary>Moves the shape along with a bone of its body. One that cannot be moved is replaced.</summary>
    private void Move(SolidShape solid, in ShapePose pose)
    {
        if (pose.IsNear(solid.Pose))
            return;
        if (solid.Shapes is [TransformedShape shape])
        {
            pose.Apply(shape, solid.Collider.Center * solid.Scale);
            solid.Pose = pose;
        }
        else
            AddToBody(solid.Owner!, solid);
    }

    private static ShapePose PoseOn(RigidBody body, SceneObject owner)
    {
        if (owner == body.Owner)
            return new ShapePose(-body.CenterOfMass, Quaternion.Identity);
        var back = Quaternion.Conjugate(body.Owner.Rotation);
        return new ShapePose(Vector3.Transform(owner.Position - body.Owner.Position, back) - body.CenterOfMass, back * owner.Rotation);
    }
}
