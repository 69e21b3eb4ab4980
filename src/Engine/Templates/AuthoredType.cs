using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Engine;

/// <summary>The authored members of one class, found once; reader, copier and check all work through it.</summary>
internal sealed class AuthoredType
{
    internal const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>Compiling takes as long as many copies, and most of a program's classes are copied once or twice.</summary>
    private const int CopiesBeforeCompiling = 3;

    private static readonly ConcurrentDictionary<Type, AuthoredType> Known = new();

    private readonly Type _type;
    private readonly AuthoredMember[] _members;
    private Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>> _copy;
    private int _copies;

    private AuthoredType(Type type)
    {
        _type = type;
        // Types of the standard library can have none, and some of them have very many members to look at.
        _members = type.Assembly == typeof(object).Assembly ? [] : [.. Ancestry(type).Reverse().SelectMany(AuthoredMember.DeclaredBy)];
        _copy = CopyEach;
    }

    /// <summary>Those of the base classes first.</summary>
    public IReadOnlyList<AuthoredMember> Members => _members;

    public static AuthoredType Of(Type type) => Known.GetOrAdd(type, static type => new AuthoredType(type));

    /// <summary>The member of this name in files, or null. A derived class hides the names of its base.</summary>
    public AuthoredMember? Find(string name) => Array.FindLast(_members, member => member.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>The member that this text sets when it stands for a whole object, or null.</summary>
    public AuthoredMember? FindByPrefix(string text) =>
        _members
            .Where(member => member.Attribute.Prefix is { } prefix && text.StartsWith(prefix, StringComparison.Ordinal))
            .MaxBy(static member => member.Attribute.Prefix!.Length);

    /// <summary>Copies the members; engine objects found in the map are replaced by their copies.</summary>
    public void Copy(object from, object to, IReadOnlyDictionary<EngineObject, EngineObject> copies) => _copy(from, to, copies);

    /// <summary>Replaces an object's references to the originals in the map by references to their copies.</summary>
    public void Redirect(object target, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        foreach (var member in _members.Where(member => !member.IsPlain))
            member.Set(target, member.Copy(member.Get(target), copies));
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

    private void CopyEach(object from, object to, IReadOnlyDictionary<EngineObject, EngineObject> copies)
    {
        foreach (var member in _members)
            member.Set(to, member.Copy(member.Get(from), copies));
        _copies++;
        if (_copies == CopiesBeforeCompiling)
            _copy = Compile();
    }

    /// <summary>One compiled step that copies all members and boxes no plain value.</summary>
    private Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>> Compile()
    {
        Type[] parameters = [typeof(AuthoredMember[]), typeof(object), typeof(object), typeof(IReadOnlyDictionary<EngineObject, EngineObject>)];
        var method = new DynamicMethod("Copy" + _type.Name, null, parameters, typeof(AuthoredType).Module, skipVisibility: true);
        var code = method.GetILGenerator();
        for (var i = 0; i < _members.Length; i++)
        {
            var member = _members[i];
            member.EmitTarget(code, 2);
            if (member.IsPlain)
            {
                member.EmitTarget(code, 1);
                member.EmitGet(code);
            }
            else
            {
                code.Emit(OpCodes.Ldarg_0);
                code.Emit(OpCodes.Ldc_I4, i);
                code.Emit(OpCodes.Ldelem_Ref);
                member.EmitTarget(code, 1);
                member.EmitGet(code);
                code.Emit(OpCodes.Box, member.Type);
                code.Emit(OpCodes.Ldarg_3);
                code.Emit(OpCodes.Call, typeof(AuthoredMember).GetMethod(nameof(AuthoredMember.Copy))!);
                code.Emit(OpCodes.Unbox_Any, member.Type);
            }
            member.EmitSet(code);
        }
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Action<object, object, IReadOnlyDictionary<EngineObject, EngineObject>>>(_members);
    }
}
