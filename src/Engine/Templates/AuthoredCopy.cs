namespace Engine;

/// <summary>
/// How an authored value of one type is copied: references into the tree lead to the copy, lists and plain authored
/// classes are made anew, everything else is taken as it is.
/// </summary>
internal static class AuthoredCopy<T>
{
    private static readonly Func<T, IReadOnlyDictionary<EngineObject, EngineObject>, T>? Copier = Make();

    /// <summary>Whether the value can be taken as it is.</summary>
    public static bool Plain => Copier == null;

    public static T Of(T value, IReadOnlyDictionary<EngineObject, EngineObject> copies) =>
        Copier == null || value is null ? value : Copier(value, copies);

    private static Func<T, IReadOnlyDictionary<EngineObject, EngineObject>, T>? Make()
    {
        if (AuthoredList.ItemOf(typeof(T)) is { } item)
            return typeof(AuthoredList)
                .GetMethod(typeof(T).IsArray || typeof(T).IsInterface ? nameof(AuthoredList.CopyArray) : nameof(AuthoredList.CopyList))!
                .MakeGenericMethod(item)
                .CreateDelegate<Func<T, IReadOnlyDictionary<EngineObject, EngineObject>, T>>();
        if (typeof(T).IsAssignableTo(typeof(EngineObject)) || typeof(T).IsInterface)
            return (value, copies) => value is EngineObject original && copies.TryGetValue(original, out var copy) ? (T)(object)copy : value;
        if (AuthoredType.Of(typeof(T)).Members.Count > 0)
            return (value, copies) => (T)AuthoredType.Of(value!.GetType()).CopyOf(value, copies);
        return null;
    }
}
