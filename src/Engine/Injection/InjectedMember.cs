/*
 * Turns a field or property marked with InjectAttribute into a Dependency and a delegate that
 * writes it. Of does the reflection and picks the way to write, and Set only calls the delegate. A
 * member that can't be written already fails in Of, before any object is filled through it.
 */
using System.Reflection;

namespace Engine;

/// <summary>A marked field or property, and the way to fill it.</summary>
internal sealed class InjectedMember
{
    private readonly Action<object, object?> _set;

    private InjectedMember(Dependency dependency, Action<object, object?> set)
    {
        Dependency = dependency;
        _set = set;
    }

    public Dependency Dependency { get; }

    public void Set(object target, object? value) => _set(target, value);

    /// <summary>The member as a dependency, or null for one without the mark.</summary>
    public static InjectedMember? Of(MemberInfo member)
    {
        if (member is not (FieldInfo or PropertyInfo) || member.GetCustomAttribute<InjectAttribute>() is not { } mark)
            return null;
        var nullability = new NullabilityInfoContext();
        if (member is FieldInfo field)
            return new(Make(field.FieldType, nullability.Create(field)), field.SetValue);

        var property = (PropertyInfo)member;
        var dependency = Make(property.PropertyType, nullability.Create(property));
        // SetMethod also finds private and init setters, so only a property with no setter at all
        // goes on to its backing field.
        if (property.SetMethod is { } setter)
        {
            var invoker = MethodInvoker.Create(setter);
            return new(dependency, (target, value) => invoker.Invoke(target, value));
        }
        // Asks the declaring type, because a private field of a base class isn't found through a
        // derived one.
        var backing = member.DeclaringType!.GetField($"<{member.Name}>k__BackingField", BindingFlags.Instance | BindingFlags.NonPublic);
        return new(
            dependency,
            backing is null
                ? throw new InvalidOperationException($"{Names.Of(member.DeclaringType)}.{member.Name} is injected, but nothing can write it.")
                : backing.SetValue
        );

        Dependency Make(Type type, NullabilityInfo info) => new(member.Name, type, mark.Id, info.ReadState == NullabilityState.Nullable, null);
    }
}
