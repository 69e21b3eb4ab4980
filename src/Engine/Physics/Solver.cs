using Jitter2;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Engine;

/// <summary>
/// The physics library with what it lacks: triggers, contacts reported in a fixed order, layers. Equal worlds give equal
/// results, bit for bit, in every run.
/// </summary>
internal sealed class Solver : IBroadPhaseFilter, IDisposable
{
    private readonly World _world = new()
    {
        Gravity = default, // a body adds its own, with its drag
        AllowDeactivation = false, // nothing could sleep: bodies get their velocity in every step
        SolveMode = SolveMode.Deterministic, // otherwise chance orders the contacts, even on one thread
    };
    private readonly Dictionary<ulong, SolidShape> _byShape = [];
    private readonly List<SolidShape> _triggers = [];
    private readonly List<IDynamicTreeProxy> _near = [];
    private readonly List<SolidShape> _overlapping = [];
    private readonly List<(ContactPhase Phase, Touching Touching)> _reports = [];
    private Dictionary<(int, int), Touching> _contacts = [];
    private Dictionary<(int, int), Touching> _earlierContacts = [];
    private int _lastId;

    public Solver()
    {
        _world.BroadPhaseFilter = this;
        _world.DynamicTree.Filter = CanMeet;
    }

    public DynamicTree Tree => _world.DynamicTree;

    public SolidShape Shape(IDynamicTreeProxy proxy) => _byShape[((RigidBodyShape)proxy).ShapeId];

    public SolidShape Add(Collider collider) => new(++_lastId, collider);

    public SolverBody AddBody(MotionType motion)
    {
        var body = _world.CreateRigidBody();
        body.MotionType = motion;
        body.Damping = (0, 0);
        body.Friction = 0; // of two touching bodies the higher value counts: that of the moving one
        return body;
    }

    /// <summary>Shapes that are still on the body are removed with it.</summary>
    public void Remove(SolverBody body) => _world.Remove(body);

    /// <summary>Gives the collider other shapes, on this body or another. Its contacts go on as if nothing had changed.</summary>
    public void SetShapes(SolidShape solid, SolverBody body, RigidBodyShape[] shapes)
    {
        RemoveShapes(solid);
        solid.Body = body;
        solid.Shapes = shapes;
        foreach (var shape in shapes)
            _byShape[shape.ShapeId] = solid;
        body.AddShapes(shapes, MassInertiaUpdateMode.Preserve);
        if (solid.Collider.Trigger)
            _triggers.Add(solid);
    }

    public void RemoveShapes(SolidShape solid)
    {
        if (solid.Body is { IsValid: true } body && solid.Shapes.Length > 0)
            body.RemoveShapes(solid.Shapes, MassInertiaUpdateMode.Preserve);
        foreach (var shape in solid.Shapes)
            _byShape.Remove(shape.ShapeId);
        _triggers.Remove(solid);
        solid.Body = null;
        solid.Shapes = [];
    }

    /// <summary>Moves everything by one step and returns the contacts. The next step refills the same list.</summary>
    public List<(ContactPhase Phase, Touching Touching)> Step(float seconds)
    {
        _world.Step(seconds, multiThread: false);
        (_contacts, _earlierContacts) = (_earlierContacts, _contacts);
        _contacts.Clear();
        _reports.Clear();
        FindSolidContacts();
        foreach (var trigger in _triggers)
        foreach (var shape in trigger.Shapes)
            FindTriggerContacts(trigger, shape);
        foreach (var (key, touching) in _contacts)
            _reports.Add((_earlierContacts.ContainsKey(key) ? ContactPhase.Lasts : ContactPhase.Began, touching));
        foreach (var (key, touching) in _earlierContacts)
            if (!touching.First.Gone && !touching.Second.Gone && !_contacts.ContainsKey(key))
                _reports.Add((ContactPhase.Ended, touching));
        _reports.Sort(static (x, y) => x.Touching.Key.CompareTo(y.Touching.Key));
        return _reports;
    }

    /// <summary>The colliders that reach into a sphere, each once, oldest first. The next call refills the list.</summary>
    public List<SolidShape> Overlap(Vector3 center, float radius, uint layers, bool triggers)
    {
        _near.Clear();
        _overlapping.Clear();
        Tree.Query(_near, new JBoundingBox((center - new Vector3(radius)).ToSolver(), (center + new Vector3(radius)).ToSolver()));
        var sphere = SupportPrimitives.CreateSphere(radius);
        foreach (var proxy in _near)
        {
            var solid = Shape(proxy);
            if ((layers >> solid.Collider.Owner.Layer & 1) == 0 || (solid.Collider.Trigger && !triggers) || _overlapping.Contains(solid))
                continue;
            if (
                NarrowPhase.Overlap(
                    sphere,
                    (RigidBodyShape)proxy,
                    JQuaternion.Identity,
                    solid.Body!.Orientation,
                    center.ToSolver(),
                    solid.Body.Position
                )
            )
                _overlapping.Add(solid);
        }
        _overlapping.Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return _overlapping;
    }

    public void Dispose() => _world.Dispose();

    bool IBroadPhaseFilter.Filter(IDynamicTreeProxy a, IDynamicTreeProxy b)
    {
        var first = Shape(a);
        var second = Shape(b);
        return !first.Collider.Trigger && !second.Collider.Trigger && MayTouch(first, second);
    }

    /// <summary>Not two that stand still: the solver would look at every such pair in each step, and a floor has hundreds.</summary>
    private static bool CanMeet(IDynamicTreeProxy a, IDynamicTreeProxy b)
    {
        var first = ((RigidBodyShape)a).RigidBody;
        var second = ((RigidBodyShape)b).RigidBody;
        return first != second && (first.MotionType, second.MotionType) != (MotionType.Static, MotionType.Static);
    }

    private bool MayTouch(SolidShape a, SolidShape b)
    {
        var layerA = a.Collider.Owner.Layer;
        var layerB = b.Collider.Owner.Layer;
        return a.Body != b.Body && (a.Collider.ExcludedLayers >> layerB & 1) == 0 && (b.Collider.ExcludedLayers >> layerA & 1) == 0;
    }

    /// <summary>The library's own events miss contacts that last, so its data are read after the step.</summary>
    private void FindSolidContacts()
    {
        foreach (ref var contact in _world.RawData.ActiveContacts)
        {
            // Two shapes touch in up to four points. Each has a bit in the mask of those in use.
            NoteContact(in contact, in contact.Contact0, 1);
            NoteContact(in contact, in contact.Contact1, 2);
            NoteContact(in contact, in contact.Contact2, 4);
            NoteContact(in contact, in contact.Contact3, 8);
        }
    }

    private void NoteContact(in ContactData contact, in ContactData.Contact point, uint bit)
    {
        if ((contact.UsageMask & bit) == 0)
            return;
        var a = (contact.Body1.Data.Position + point.RelativePosition1).ToEngine();
        var b = (contact.Body2.Data.Position + point.RelativePosition2).ToEngine();
        var normal = point.Normal.ToEngine();
        NoteContact(_byShape[contact.Key.Key1], _byShape[contact.Key.Key2], (a + b) / 2, normal, Vector3.Dot(a - b, normal));
    }

    /// <summary>Finds the colliders that a trigger touches.</summary>
    private void FindTriggerContacts(SolidShape trigger, RigidBodyShape shape)
    {
        _near.Clear();
        Tree.Query(_near, shape.WorldBoundingBox);
        foreach (var proxy in _near)
        {
            var other = Shape(proxy);
            if (other == trigger || !MayTouch(trigger, other) || (IsStatic(trigger) && IsStatic(other)))
                continue;
            var a = trigger;
            var b = other;
            var shapeA = shape;
            var shapeB = (RigidBodyShape)proxy;
            if (a.Id > b.Id)
                (a, b, shapeA, shapeB) = (b, a, shapeB, shapeA);
            var bodyA = a.Body!;
            var bodyB = b.Body!;
            if (
                NarrowPhase.MprEpa(
                    shapeA,
                    shapeB,
                    bodyA.Orientation,
                    bodyB.Orientation,
                    bodyA.Position,
                    bodyB.Position,
                    out var pointA,
                    out var pointB,
                    out var normal,
                    out var depth
                )
            )
                NoteContact(a, b, (pointA + pointB).ToEngine() / 2, normal.ToEngine(), depth);
        }

        static bool IsStatic(SolidShape solid) => solid.Body!.MotionType == MotionType.Static;
    }

    private void NoteContact(SolidShape a, SolidShape b, Vector3 point, Vector3 normal, float depth)
    {
        var touching = a.Id < b.Id ? new Touching(a, b, point, normal, depth) : new Touching(b, a, point, -normal, depth);
        if (!_contacts.TryGetValue(touching.Key, out var known) || touching.IsPreferredTo(known))
            _contacts[touching.Key] = touching;
    }
}
