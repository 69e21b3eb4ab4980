using System.Reflection;
using System.Reflection.Emit;

namespace Engine;

/// <summary>One authored member, which may be private: its name in files, its type, and ways to read and write it.</summary>
internal sealed class AuthoredMember
{
    private readonly FieldInfo? _field;
    private readonly PropertyInfo? _property;
    private readonly Lazy<bool> _isPlain;

    private AuthoredMember(MemberInfo member, AuthoredAttribute attribute)
    {
        Attribute = attribute;
        Name = attribute.Name ?? member.Name.TrimStart('_');
        Owner = member.DeclaringType!;
        _property = member as PropertyInfo;
        _field = member as FieldInfo;
        if (_property is { CanWrite: false })
            _field = Owner.GetField($"<{member.Name}>k__BackingField", AuthoredType.Declared);
        if (_field == null && _property is not { CanWrite: true })
            throw new InvalidOperationException($"{Owner.Name}.{member.Name} is authored, but nothing can write it.");

        Type = _property?.PropertyType ?? _field!.FieldType;
        Item = AuthoredList.ItemOf(Type);
        _isPlain = new(() => AuthoredCopy.IsPlain(Type));
        var nullability = new NullabilityInfoContext();
        var state = _property != null ? nullability.Create(_property) : nullability.Create(_field!);
        Optional = state.ReadState == NullabilityState.Nullable;
        ItemsOptional = (state.ElementType ?? state.GenericTypeArguments.FirstOrDefault())?.ReadState == NullabilityState.Nullable;
    }

    public AuthoredAttribute Attribute { get; }

    /// <summary>As it stands in files, where the case of letters does not matter.</summary>
    public string Name { get; }

    /// <summary>The name of the object that a reference looks for.</summary>
    public string ObjectName => char.ToUpperInvariant(Name[0]) + Name[1..];

    public Type Owner { get; }
    public Type Type { get; }

    /// <summary>The type of the items when this is a list, else null.</summary>
    public Type? Item { get; }

    /// <summary>Whether it may be null after reading.</summary>
    public bool Optional { get; }

    /// <summary>Whether the items of a list may be null.</summary>
    public bool ItemsOptional { get; }

    public object? Get(object target) => _property != null ? _property.GetValue(target) : _field!.GetValue(target);

    public void Set(object target, object? value)
    {
        if (_field != null)
            _field.SetValue(target, value);
        else
            _property!.SetValue(target, value, BindingFlags.DoNotWrapExceptions, null, null, null);
    }

    /// <summary>Whether copies take the value as it is.</summary>
    public bool IsPlain => _isPlain.Value;

    /// <summary>The value of this member for a copy of its object.</summary>
    public object? Copy(object? value, IReadOnlyDictionary<EngineObject, EngineObject> copies) =>
        IsPlain ? value : AuthoredCopy.Of(value, Type, copies);

    /// <summary>A compiled way to read the member, for what happens every frame.</summary>
    public Func<object, T> Getter<T>()
    {
        var method = new DynamicMethod("Get" + Name, typeof(T), [typeof(object)], Owner.Module, skipVisibility: true);
        var code = method.GetILGenerator();
        EmitTarget(code, 0);
        EmitGet(code);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Func<object, T>>();
    }

    /// <summary>A compiled way to write the member, for what happens every frame.</summary>
    public Action<object, T> Setter<T>()
    {
        var method = new DynamicMethod("Set" + Name, null, [typeof(object), typeof(T)], Owner.Module, skipVisibility: true);
        var code = method.GetILGenerator();
        EmitTarget(code, 0);
        code.Emit(OpCodes.Ldarg_1);
        EmitSet(code);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Action<object, T>>();
    }

    /// <summary>The authored members that the class itself declares, in their order.</summary>
    internal static IEnumerable<AuthoredMember> DeclaredBy(Type type) =>
        from member in type.GetFields(AuthoredType.Declared).Concat<MemberInfo>(type.GetProperties(AuthoredType.Declared))
        let attribute = member.GetCustomAttribute<AuthoredAttribute>()
        where attribute != null
        select new AuthoredMember(member, attribute);

    internal void EmitTarget(ILGenerator code, int argument)
    {
        code.Emit(OpCodes.Ldarg, (short)argument);
        code.Emit(Owner.IsValueType ? OpCodes.Unbox : OpCodes.Castclass, Owner);
    }

    internal void EmitGet(ILGenerator code)
    {
        if (_property != null)
            EmitCall(code, _property.GetMethod!);
        else
            code.Emit(OpCodes.Ldfld, _field!);
    }

    internal void EmitSet(ILGenerator code)
    {
        if (_field != null)
            code.Emit(OpCodes.Stfld, _field);
        else
            EmitCall(code, _property!.SetMethod!);
    }

    private void EmitCall(ILGenerator code, MethodInfo method) => code.Emit(Owner.IsValueType ? OpCodes.Call : OpCodes.Callvirt, method);
}
