using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Engine;

/// <summary>The authored members of one class, found once; reader, copier and check all work through it.</summary>
internal sealed class AuthoredType
{
    internal const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly ConcurrentDictionary<Type, AuthoredType> Known = new();

    private readonly Type _type;
    private readonly Lazy<Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>>> _copy;

    private AuthoredType(Type type)
    {
        _type = type;
        Members = [.. Ancestry(type).Reverse().SelectMany(AuthoredMember.DeclaredBy)];
        _copy = new(CompileCopy);
    }

    /// <summary>Those of the base classes first.</summary>
    public IReadOnlyList<AuthoredMember> Members { get; }

    public static AuthoredType Of(Type type) => Known.GetOrAdd(type, static type => new AuthoredType(type));

    /// <summary>The member of this name in files, or null. A derived class hides the names of its base.</summary>
    public AuthoredMember? Find(string name) => Members.LastOrDefault(member => member.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>Copies the members; engine objects found in the map are replaced by their copies.</summary>
    public void Copy(object from, object to, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        if (Members.Count > 0)
            _copy.Value(from, to, copies);
    }

    /// <summary>A new object of this class with copies of the members.</summary>
    public object CopyOf(object from, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        var to = Make();
        Copy(from, to, copies);
        return to;
    }

    /// <summary>A new object by the constructor without parameters, which may be private.</summary>
    public object Make() => Activator.CreateInstance(_type, nonPublic: true)!;

    private static IEnumerable<Type> Ancestry(Type type)
    {
        for (var ancestor = type; ancestor != null && ancestor != typeof(object); ancestor = ancestor.BaseType)
            yield return ancestor;
    }

    /// <summary>One compiled step that copies all members without boxing any.</summary>
    private Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>> CompileCopy()
    {
        Type[] parameters = [typeof(object), typeof(object), typeof(IReadOnlyDictionary<EngineObject, EngineObject>)];
        var method = new DynamicMethod("Copy" + _type.Name, null, parameters, typeof(AuthoredType).Module, skipVisibility: true);
        var code = method.GetILGenerator();
        foreach (var member in Members)
        {
            member.EmitTarget(code, 1);
            member.EmitTarget(code, 0);
            member.EmitGet(code);
            var copier = typeof(AuthoredCopy<>).MakeGenericType(member.Type);
            if (copier.GetProperty(nameof(AuthoredCopy<>.Plain))!.GetValue(null) is false)
            {
                code.Emit(OpCodes.Ldarg_2);
                code.Emit(OpCodes.Call, copier.GetMethod(nameof(AuthoredCopy<>.Of))!);
            }
            member.EmitSet(code);
        }
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>>>();
    }
}
