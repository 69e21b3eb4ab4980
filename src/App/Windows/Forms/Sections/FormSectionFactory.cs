namespace Tesmira.Features;

/// <summary>Makes the object of a section from the template of its type.</summary>
public sealed class FormSectionFactory(Container container)
{
    /// <summary>Adds the section as the last child of the parent. Returns null for a type that this program does not know.</summary>
    public FormSectionBasePresenter? Create(FormSection section, SceneObject parent)
    {
        if (section.Type == Api.FormSectionType.Unknown || !Enum.IsDefined(section.Type))
            return null;
        var created = container.Instantiate(App.Assets.Load<ObjectTemplate>($"{FormsInstaller.Templates}Form{section.Type}Section")!, parent);
        created.Name = $"Section{section.Id}";
        return created.Require<FormSectionBasePresenter>();
    }
}
