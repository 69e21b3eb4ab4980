/*
 * Turns one XML element into a material. Read finds the shader, then passes each other attribute
 * to TrySet, which handles keywords and queue itself and lets the kind of the shader's property
 * decide how the remaining texts are read. A value that does not fit is reported and the rest
 * still applies; an unknown shader gives null.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// A material in a file of its own: <c>&lt;Material shader="Toon/Hair" _BaseHairColor="#664433" _MainTex="Hair/Strands.png"
/// keywords="_MATCAP_ON" queue="2450" /&gt;</c>. The shader defines the types of the values.
/// </summary>
internal sealed class MaterialFile(AssetLibrary library, AuthoredReading reading)
{
    public Material? Read(XElement root)
    {
        var name = root.Attribute("shader")?.Value ?? "";
        if (library.FindShader(name) is not { } shader)
        {
            reading.Fault(root, $"There is no shader '{name}'.");
            return null;
        }

        var material = new Material(shader);
        foreach (var attribute in root.Attributes().Where(attribute => attribute.Name != "shader"))
            if (!TrySet(material, attribute.Name.LocalName, attribute.Value))
                reading.Fault(attribute, $"'{attribute.Value}' is no {attribute.Name} of the shader '{name}'.");
        return material;
    }

    private bool TrySet(Material material, string name, string text)
    {
        switch (name)
        {
            case "keywords":
                // Repeated spaces yield no empty keyword: "A  B" enables A and B.
                foreach (var keyword in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                    material.SetKeyword(keyword, true);
                return true;
            case "queue":
                return Set<int>(text, queue => material.Queue = queue);
        }

        // Reached after the switch, so a shader property called "keywords" or "queue" cannot be
        // set from a file.
        foreach (var property in material.Shader.Properties)
            if (property.Name == name)
                return property.Kind switch
                {
                    ShaderPropertyKind.Float => Set<float>(text, value => material.Set(name, value)),
                    ShaderPropertyKind.Vector => Set<Vector4>(text, value => material.Set(name, value)),
                    ShaderPropertyKind.Color => Set<Color>(text, value => material.Set(name, value)),
                    _ => SetTexture(material, name, text),
                };
        return false;
    }

    /// <summary>
    /// Calls set only if the text reads as a T. Otherwise the material stays as it was, and the
    /// false becomes a fault in Read.
    /// </summary>
    private static bool Set<T>(string text, Action<T> set)
    {
        if (AuthoredText.Read(typeof(T), text) is not T value)
            return false;
        set(value);
        return true;
    }

    private bool SetTexture(Material material, string name, string path)
    {
        var texture = library.Find(path, typeof(Texture)) as Texture;
        // Set even if nothing was found: the property then holds null, and the false makes Read
        // report the path.
        material.Set(name, texture);
        return texture is not null;
    }
}
