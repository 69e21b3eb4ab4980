/*
 * Closes the generic property classes over the types that scripts work with, adding no behaviour
 * of their own. The plain ones are inputs and read an action parameter first, then a reference,
 * then the embedded constant. The assignable ones are outputs, which have no constant; writing to
 * an unbound one does nothing and returns false.
 */
namespace Tesmira.Worlds;

// A scene object is its own transform here, so game-object and transform properties are interchangeable.

public sealed class WorldIntProperty : WorldProperty<int>;

public sealed class WorldBoolProperty : WorldProperty<bool>;

/// <summary>
/// Nothing is converted: an action parameter that holds the integer 3 reads as 0 here.
/// </summary>
public sealed class WorldFloatProperty : WorldProperty<float>;

/// <summary>
/// Reads as null, not as an empty string, when nothing is set.
/// </summary>
public sealed class WorldStringProperty : WorldProperty<string>;

public sealed class WorldVector3Property : WorldProperty<Vector3>;

public sealed class WorldQuaternionProperty : WorldProperty<Quaternion>;

public sealed class WorldVantorObjectProperty : WorldProperty<EngineObject>;

public sealed class WorldGameObjectProperty : WorldProperty<SceneObject>;

/// <summary>
/// The reference is covariant, so a provider of players fits here too.
/// </summary>
public sealed class WorldComponentProperty : WorldProperty<Component>;

public sealed class WorldTransformProperty : WorldProperty<SceneObject>;

public sealed class WorldRigidbodyProperty : WorldProperty<RigidBody>;

public sealed class WorldPlayerProperty : WorldProperty<WorldPlayer>;

public sealed class WorldRidableItemProperty : WorldProperty<WorldRidableItem>;

public sealed class WorldAssignableIntProperty : WorldAssignableProperty<int>;

public sealed class WorldAssignableBoolProperty : WorldAssignableProperty<bool>;

public sealed class WorldAssignableFloatProperty : WorldAssignableProperty<float>;

public sealed class WorldAssignableStringProperty : WorldAssignableProperty<string>;

public sealed class WorldAssignableVector3Property : WorldAssignableProperty<Vector3>;

public sealed class WorldAssignableQuaternionProperty : WorldAssignableProperty<Quaternion>;

public sealed class WorldAssignableGameObjectProperty : WorldAssignableProperty<SceneObject>;

/// <summary>
/// Unlike the input above, the reference must provide exactly this type, because a writable
/// provider is invariant.
/// </summary>
public sealed class WorldAssignableComponentProperty : WorldAssignableProperty<Component>;

public sealed class WorldAssignableTransformProperty : WorldAssignableProperty<SceneObject>;

public sealed class WorldAssignableRigidbodyProperty : WorldAssignableProperty<RigidBody>;

public sealed class WorldAssignablePlayerProperty : WorldAssignableProperty<WorldPlayer>;
