namespace Engine;

// The transform: local values are stored, world values are computed when they are read.
public sealed partial class SceneObject
{
    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private Vector3 _localScale = Vector3.One;

    // All ancestors of an up-to-date object are up to date, so everything below a stale object is stale already, and marking stops there.
    private bool _stale = true;
    private bool _inverseStale = true;
    private Matrix4x4 _toWorld;
    private Matrix4x4 _toLocal;
    private Quaternion _rotation;

    /// <summary>For an element of the user interface, x and y lead from the parent's pivot to its own.</summary>
    public Vector3 LocalPosition
    {
        get => _rect is null ? _localPosition : new Vector3(_rect.LocalPosition, _localPosition.Z);
        set
        {
            _localPosition = value;
            if (_rect is not null)
                _rect.LocalPosition = new Vector2(value.X, value.Y);
            MarkMoved();
        }
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set
        {
            _localRotation = value;
            MarkMoved();
        }
    }

    /// <summary><see cref="LocalRotation"/> in degrees.</summary>
    public Vector3 LocalAngles
    {
        get => _localRotation.ToAngles();
        set => LocalRotation = Rotations.FromAngles(value);
    }

    public Vector3 LocalScale
    {
        get => _localScale;
        set
        {
            _localScale = value;
            MarkMoved();
        }
    }

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        set => LocalPosition = Parent is { } parent ? Vector3.Transform(value, parent.WorldToLocal) : value;
    }

    public Quaternion Rotation
    {
        get
        {
            UpdateWorldTransform();
            return _rotation;
        }
        set => LocalRotation = Parent is { } parent ? Quaternion.Normalize(Quaternion.Conjugate(parent.Rotation) * value) : value;
    }

    public Vector3 Angles
    {
        get => Rotation.ToAngles();
        set => Rotation = Rotations.FromAngles(value);
    }

    /// <summary>Scale in the world; exact only without skew.</summary>
    public Vector3 Scale => ScaleOf(LocalToWorld, _rotation);

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);

    /// <summary>For <see cref="Vector3.Transform(Vector3, Matrix4x4)"/>.</summary>
    public Matrix4x4 LocalToWorld
    {
        get
        {
            UpdateWorldTransform();
            return _toWorld;
        }
    }

    /// <summary>For an object with a scale of zero, it maps every point to the origin.</summary>
    public Matrix4x4 WorldToLocal
    {
        get
        {
            UpdateWorldTransform();
            if (_inverseStale && !Matrix4x4.Invert(_toWorld, out _toLocal))
                _toLocal = default;
            _inverseStale = false;
            return _toLocal;
        }
    }

    /// <summary>
    /// Increases when the world transform may have changed since it was last read. Code that caches a value computed from the
    /// transform compares it, and computes the value again when it differs.
    /// </summary>
    internal int TransformVersion { get; private set; }

    /// <summary>Turns +Z to the point, with +Y as far up as it can be.</summary>
    public void LookAt(Vector3 target)
    {
        if (target != Position)
            Rotation = Rotations.Look(target - Position, Vector3.UnitY);
    }

    /// <summary>Marks the world values stale, here and below.</summary>
    internal void MarkMoved()
    {
        if (_stale)
            return;
        _stale = true;
        TransformVersion++;
        foreach (var child in Children)
            child.MarkMoved();
    }

    private void UpdateWorldTransform()
    {
        if (!_stale)
            return;
        _toWorld = Matrix4x4.CreateScale(_localScale) * Matrix4x4.CreateFromQuaternion(_localRotation);
        _toWorld.Translation = LocalPosition;
        _rotation = _localRotation;
        if (Parent is { } parent)
        {
            _toWorld *= parent.LocalToWorld;
            _rotation = Quaternion.Normalize(parent._rotation * _localRotation);
        }
        _stale = false;
        _inverseStale = true;
    }

    /// <summary>Restores the world transform that it had below its former parent.</summary>
    private void RestoreWorldTransform(Quaternion rotation, Matrix4x4 world)
    {
        Position = world.Translation;
        Rotation = rotation;
        if (Parent is { } parent)
            world *= parent.WorldToLocal;
        LocalScale = ScaleOf(world, LocalRotation);
    }

    private static Vector3 ScaleOf(Matrix4x4 matrix, Quaternion rotation)
    {
        var scale = matrix * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation));
        return new Vector3(scale.M11, scale.M22, scale.M33);
    }
}
