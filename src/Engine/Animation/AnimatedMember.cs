/*
 * Wraps access to one member in a pair of delegates that exchange a Vector4, so that curves can be
 * sampled and mixed without knowing its type. Members come from authored types, from fixed names
 * on a scene object, from material properties or from sprite tables. The delegates hold no target
 * but receive it as an object and mostly cast it, so a pair fits only the kind of target it was
 * made for. Components that a type does not need are zero when read and ignored when written.
 */
using System.Collections.Concurrent;

namespace Engine;

/// <summary>A way to read and write one member as a vector, whatever its type. Found once for each class.</summary>
internal sealed record AnimatedMember(Func<object, Vector4> Read, Action<object, Vector4> Write)
{
    /// <summary>
    /// Null results are kept as well, so a name that cannot be animated is searched for once and
    /// not again at each request.
    /// </summary>
    private static readonly ConcurrentDictionary<(Type Type, string Name), AnimatedMember?> Known = new();

    /// <summary>The authored member of that name, or null when there is none that a curve could move.</summary>
    public static AnimatedMember? Of(Type type, string name) =>
        Known.GetOrAdd((type, name), static key => AuthoredType.Of(key.Type).Find(key.Name) is { } member ? Of(member) : null);

    /// <summary>The members of a scene object and its rectangle, which files write as attributes.</summary>
    public static AnimatedMember? OfObject(string name) =>
        name switch
        {
            "Active" => Bool<SceneObject>(target => target.Active, (target, value) => target.Active = value),
            "Rect.Position" => Rectangle(rect => rect.Position, (rect, value) => rect.Position = value),
            "Rect.SizeDelta" => Rectangle(rect => rect.SizeDelta, (rect, value) => rect.SizeDelta = value),
            "Rect.AnchorMin" => Rectangle(rect => rect.AnchorMin, (rect, value) => rect.AnchorMin = value),
            "Rect.AnchorMax" => Rectangle(rect => rect.AnchorMax, (rect, value) => rect.AnchorMax = value),
            "Rect.Pivot" => Rectangle(rect => rect.Pivot, (rect, value) => rect.Pivot = value),
            _ => null,
        };

    /// <summary>A property of a renderer's material. It is written to the overrides, since others share the material.</summary>
    public static AnimatedMember OfMaterial(NameHash property) =>
        new(
            target => ((Renderer)target).ValueOf(property),
            (target, value) =>
            {
                var renderer = (Renderer)target;
                // Overrides are created at the first write, so a renderer that is only read gets
                // none.
                if (renderer.Overrides == null)
                    renderer.Overrides = new ShaderValues();
                renderer.Overrides.Set(property, value);
            }
        );

    /// <summary>The sprite of an image or a sprite renderer, by its key in <paramref name="sprites"/>.</summary>
    public static AnimatedMember OfSprites(Dictionary<int, Sprite> sprites) =>
        new(
            _ => default,
            (target, value) =>
            {
                // X must be a key of the dictionary, or the indexer throws. Such numbers cannot be
                // mixed: halfway between sprites 3 and 7 lies 5, which is another sprite or none.
                var sprite = sprites[(int)value.X];
                // An image is assigned only when its sprite differs, so its setter does not run at
                // every write of the same key. Targets of other types are left alone.
                if (target is SpriteRenderer renderer)
                    renderer.Sprite = sprite;
                else if (target is Image image && image.Sprite != sprite)
                    image.Sprite = sprite;
            }
        );

    /// <summary>
    /// Enums report the type code of their underlying integer, hence the guard, which lets them
    /// fall through to null. Integers are rounded, with halves going to the even neighbour: 2.5
    /// gives 2 and 3.5 gives 4. Booleans are 1 or 0 and switch at 0.5, so 0.49 is still false.
    /// </summary>
    private static AnimatedMember? Of(AuthoredMember member) =>
        Type.GetTypeCode(member.Type) switch
        {
            TypeCode.Single => As<float>(member, value => new Vector4(value, 0, 0, 0), value => value.X),
            TypeCode.Int32 when !member.Type.IsEnum => As<int>(member, value => new Vector4(value, 0, 0, 0), value => (int)MathF.Round(value.X)),
            TypeCode.Boolean => As<bool>(member, value => new Vector4(value ? 1 : 0, 0, 0, 0), value => value.X >= 0.5f),
            _ when member.Type == typeof(Vector2) => As<Vector2>(member, value => new Vector4(value, 0, 0), value => value.AsVector2()),
            _ when member.Type == typeof(Vector3) => As<Vector3>(member, value => new Vector4(value, 0), value => value.AsVector3()),
            _ when member.Type == typeof(Vector4) => As<Vector4>(member, value => value, value => value),
            _ when member.Type == typeof(Color) => As<Color>(member, value => new Vector4(value.R, value.G, value.B, value.A), ToColor),
            _ => null,
        };

    /// <summary>
    /// Must keep the order in which the Color case above packs its channels.
    /// </summary>
    private static Color ToColor(Vector4 value) => new(value.X, value.Y, value.Z, value.W);

    private static AnimatedMember As<T>(AuthoredMember member, Func<T, Vector4> toVector, Func<Vector4, T> fromVector)
    {
        // Getter and setter are fetched once and captured, so each later access costs only
        // delegate calls. T must be the member's own type, which the cases above ensure.
        var get = member.Getter<T>();
        var set = member.Setter<T>();
        return new AnimatedMember(target => toVector(get(target)), (target, value) => set(target, fromVector(value)));
    }

    /// <summary>
    /// Uses the same threshold as authored booleans, so a linear curve from 0 to 1 switches on
    /// halfway.
    /// </summary>
    private static AnimatedMember Bool<T>(Func<T, bool> get, Action<T, bool> set) =>
        new(target => new Vector4(get((T)target) ? 1 : 0, 0, 0, 0), (target, value) => set((T)target, value.X >= 0.5f));

    /// <summary>
    /// The rectangle is taken from the target at each call, so one pair serves any scene object. A
    /// position of (10, 20) reads as (10, 20, 0, 0).
    /// </summary>
    private static AnimatedMember Rectangle(Func<AnchoredRect, Vector2> get, Action<AnchoredRect, Vector2> set) =>
        new(target => new Vector4(get(((SceneObject)target).Rect), 0, 0), (target, value) => set(((SceneObject)target).Rect, value.AsVector2()));
}
