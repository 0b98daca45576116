# The packaged Java 17, whatever else the machine has.
file(GLOB java_homes /usr/lib/jvm/java-17-openjdk-*)
if(java_homes)
    list(GET java_homes 0 JAVA_HOME)
endif()
find_package(JNI REQUIRED COMPONENTS JVM)
