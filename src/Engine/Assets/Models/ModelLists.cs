namespace Engine;

internal static class ModelLists
{
    /// <summary>The item at this index. An index out of range is an error in the model's file.</summary>
    public static T At<T>(this IReadOnlyList<T> items, int index, string what) =>
        index >= 0 && index < items.Count ? items[index] : throw new InvalidDataException($"The model has no {what} {index}.");
}
