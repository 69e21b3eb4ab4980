using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>Finds all colliders in the path of a ray or a sphere. One instance is reused for every cast, so that none allocates.</summary>
internal sealed class SolverCast
{
    private const float MaxDistance = 1e6f;
    private readonly Solver _solver;
    private readonly List<(SolidShape Solid, RayHit Hit)> _hits = [];
    private readonly DynamicTree.RayCastFilterPre _beforeRay;
    private readonly DynamicTree.RayCastFilterPost _afterRay;
    private readonly DynamicTree.SweepCastFilterPre _beforeSweep;
    private readonly DynamicTree.SweepCastFilterPost _afterSweep;
    private Ray _ray;
    private float _distance;
    private uint _layers;
    private bool _triggers;

    public SolverCast(Solver solver)
    {
        _solver = solver;
        _beforeSweep = IsIncluded;
        // The library's normal of a sweep points into what was hit.
        _afterSweep = result => Add(result.Entity!, result.PointB.ToEngine(), -result.Normal.ToEngine(), result.Lambda);
        _beforeRay = proxy => IsIncluded(proxy) && (proxy is not TriangleShape triangle || HitTriangle(triangle));
        _afterRay = result => Add(result.Entity!, _ray.At(result.Lambda), result.Normal.ToEngine(), result.Lambda);
    }

    /// <summary>Every collider once, the nearest first.</summary>
    public List<(SolidShape Solid, RayHit Hit)> All(Ray ray, float distance, uint layers, float radius, bool triggers)
    {
        _ray = ray;
        _distance = MathF.Min(distance, MaxDistance);
        _layers = layers;
        _triggers = triggers;
        _hits.Clear();
        var from = ray.Origin.ToSolver();
        var direction = ray.Direction.ToSolver();
        if (radius > 0)
            _solver.Tree.SweepCastSphere(radius, from, direction, _distance, _beforeSweep, _afterSweep, out _, out _, out _, out _, out _);
        else
            _solver.Tree.RayCast(from, direction, _distance, _beforeRay, _afterRay, out _, out _, out _);
        _hits.Sort(static (a, b) => (a.Hit.Distance, a.Solid.Id).CompareTo((b.Hit.Distance, b.Solid.Id)));
        return _hits;
    }

    private bool IsIncluded(IDynamicTreeProxy proxy)
    {
        var collider = _solver.Shape(proxy).Collider;
        return (_layers >> collider.Owner.Layer & 1) != 0 && (_triggers || !collider.Trigger);
    }

    /// <summary>Always refuses the hit, so that the search goes on to the end.</summary>
    private bool Add(IDynamicTreeProxy proxy, Vector3 point, Vector3 normal, float distance)
    {
        var solid = _solver.Shape(proxy);
        var hit = distance > 0 ? new RayHit(solid.Collider, point, normal, distance) : new RayHit(solid.Collider, _ray.Origin, -_ray.Direction, 0);
        for (var i = 0; i < _hits.Count; i++)
        {
            if (_hits[i].Solid != solid)
                continue;
            if (hit.Distance < _hits[i].Hit.Distance)
                _hits[i] = (solid, hit);
            return false;
        }

        _hits.Add((solid, hit));
        return false;
    }

    /// <summary>Tests a ray against a triangle's front. The library's own ray would slip through the edge between two triangles.</summary>
    private bool HitTriangle(TriangleShape triangle)
    {
        triangle.GetWorldVertices(out var a, out var b, out var c);
        var ab = b - a;
        var ac = c - a;
        var direction = _ray.Direction.ToSolver();
        var start = _ray.Origin.ToSolver() - a;
        // The solver's library writes the cross product as %.
        var aside = start % direction;
        var normal = ab % ac;
        var facing = -JVector.Dot(direction, normal);
        var u = JVector.Dot(ac, aside);
        var v = -JVector.Dot(ab, aside);
        // So that a ray on the edge between two triangles hits both instead of none.
        var slack = facing * 1e-5f;
        var distance = JVector.Dot(start, normal) / facing;
        if (facing > 0 && u >= -slack && v >= -slack && u + v <= facing + slack && distance >= 0 && distance < _distance)
            Add(triangle, _ray.At(distance), Vector3.Normalize(normal.ToEngine()), distance);
        return false;
    }
}
