using System.Reflection;

namespace Engine;

/// <summary>A dependency of a class: its type, its identifier if it has one, and whether the class can do without it.</summary>
internal sealed record Dependency(string Name, Type Type, object? Id, bool Optional, object? Default)
{
    public static Dependency Of(ParameterInfo parameter) =>
        new(
            parameter.Name!,
            parameter.ParameterType,
            parameter.GetCustomAttribute<InjectAttribute>()?.Id,
            parameter.HasDefaultValue || new NullabilityInfoContext().Create(parameter).WriteState == NullabilityState.Nullable,
            parameter.HasDefaultValue ? parameter.DefaultValue : null
        );
}
