namespace Engine;

internal static class ModelLists
{
    /// <summary>The item of this number; a number that the file made up is an error of the file.</summary>
    public static T At<T>(this IReadOnlyList<T> items, int index, string what) =>
        index >= 0 && index < items.Count ? items[index] : throw new InvalidDataException($"The model has no {what} {index}.");
}
